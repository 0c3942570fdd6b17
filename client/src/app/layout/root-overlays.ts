import { ChangeDetectionStrategy, Component } from '@angular/core';
import { NotificationToast } from './notification-toast/notification-toast';

/** What may lie over any screen, also over those of visitors. */
@Component({
  selector: 'app-root-overlays',
  imports: [NotificationToast],
  template: '<app-notification-toast />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RootOverlays {}
