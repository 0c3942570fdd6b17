import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { roomIconForTitle, stripRoomEmoji } from '#app/features/rooms/room-emoji';
import { ActiveRoomSession } from '#app/features/rooms/session/active-room-session';
import { Icon } from '#app/shared/widgets/icon/icon';

/** The way back to the study session in a room, and the way out of it. */
@Component({
  selector: 'study-capsule',
  imports: [Icon],
  templateUrl: './study-capsule.html',
  styleUrl: './capsule.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StudyCapsule {
  protected readonly roomSession = inject(ActiveRoomSession);
  private readonly room = computed(() => this.roomSession.room()?.title ?? '');
  protected readonly icon = computed(() => roomIconForTitle(this.room()));
  protected readonly title = computed(() => stripRoomEmoji(this.room()));
}
