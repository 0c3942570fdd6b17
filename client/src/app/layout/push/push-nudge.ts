/*
 * Puts the scheduler's current nudge into words and an icon. The scheduler decides whether there
 * is a nudge and of which kind; this component holds no state of its own and passes on the push
 * service's busy signal.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { PushService } from '#app/features/push/push-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { pushNudgeCopy } from './push-copy';

/** A quiet word about push notifications, above the dock. */
@Component({
  selector: 'app-push-nudge',
  imports: [Icon, Spinner, UiButton],
  templateUrl: './push-nudge.html',
  styleUrl: './push-nudge.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PushNudge {
  protected readonly pushPrompt = inject(PushPromptScheduler);
  protected readonly busy = inject(PushService).busy;
  protected readonly kind = this.pushPrompt.nudge;
  /**
   * Without a nudge the copy is that of `ask`, so the template needs no check for null.
   */
  protected readonly copy = computed(() => pushNudgeCopy[this.kind() ?? 'ask']);
}
