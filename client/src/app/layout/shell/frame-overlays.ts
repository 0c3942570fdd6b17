import { ChangeDetectionStrategy, Component } from '@angular/core';
import { BottomCapsules } from '../bottom-capsules/bottom-capsules';
import { NotificationPanel } from '../notification-panel/notification-panel';
import { RoomSessionOverlay } from '../room-session/room-session-overlay';

/** What may lie over the screens of the frame. The first screen doesn't wait for it. */
@Component({
  selector: 'app-frame-overlays',
  imports: [BottomCapsules, NotificationPanel, RoomSessionOverlay],
  template: '<app-notification-panel /><app-room-session-overlay /><app-bottom-capsules />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FrameOverlays {}
