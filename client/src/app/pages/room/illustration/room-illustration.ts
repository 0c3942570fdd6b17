import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** The small drawing above what a room's page says where nothing can be shown. */
@Component({
  selector: 'room-illustration',
  templateUrl: './room-illustration.html',
  styleUrl: './room-illustration.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true' },
})
export class RoomIllustration {
  /** "notfound", "error" or "members"; anything else is the chat. */
  readonly kind = input('chat');
}
