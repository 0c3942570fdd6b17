import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { NotificationToast } from './notification-toast/notification-toast';
import { OfflineBanner } from './offline-banner/offline-banner';
import { PushPrompt } from './push/push-prompt';
import { UpdatePrompt } from './updates/update-prompt/update-prompt';

/** What may lie over any screen, also over those of visitors. */
@Component({
  selector: 'app-root-overlays',
  imports: [NotificationToast, OfflineBanner, PushPrompt, UpdatePrompt],
  template: `
    <app-offline-banner /><app-update-prompt />
    @defer (when pushPrompt.panel()) {
      <app-push-prompt />
    }
    <app-notification-toast />
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RootOverlays {
  protected readonly pushPrompt = inject(PushPromptScheduler);
}
