import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BottomCapsules } from '../bottom-capsules/bottom-capsules';
import { NotificationPanel } from '../notification-panel/notification-panel';

/** What may lie over the screens of the frame. The first screen doesn't wait for it. */
@Component({
  selector: 'app-frame-overlays',
  imports: [BottomCapsules, NotificationPanel],
  template: '<app-notification-panel /><app-bottom-capsules />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FrameOverlays {}
