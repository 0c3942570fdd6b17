/*
 * Presents the active room session: its title and icon, who is studying, and how many more are
 * there. The session service owns the room, the members and the open question; this component
 * derives lists and counts from them. Minimizing and dismissing the question pass their change of
 * state to the leaving animation as a callback, so the element is still there to be animated.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { Router } from '@angular/router';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { avatarTint, faNumber } from '#app/features/rooms/room-display';
import { roomIconForTitle, stripRoomEmoji } from '#app/features/rooms/room-emoji';
import { ActiveRoomSession, type RoomSessionMember } from '#app/features/rooms/session/active-room-session';
import { Modal } from '#app/shared/modals/modal';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { ClockTime } from '#app/shared/widgets/clock-time/clock-time';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';

/** The screen of a study session in a room, over whatever else is open, and the question before it ends. */
@Component({
  selector: 'app-room-session-overlay',
  imports: [ClockTime, Icon, Modal, ProfileAvatar],
  templateUrl: './room-session-overlay.html',
  styleUrl: './room-session-overlay.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomSessionOverlay {
  protected readonly roomSession = inject(ActiveRoomSession);
  private readonly router = inject(Router);
  protected readonly user = inject(AuthSessionService).user;
  /**
   * Not required, as neither element need be in the template at a given moment.
   */
  private readonly dialog = viewChild<ElementRef<HTMLElement>>('dialog');
  private readonly question = viewChild<ElementRef<HTMLElement>>('question');

  protected readonly fa = faNumber;
  protected readonly tint = avatarTint;
  protected readonly icon = computed(() => roomIconForTitle(this.roomSession.room()?.title ?? ''));
  protected readonly title = computed(() => stripRoomEmoji(this.roomSession.room()?.title ?? ''));

  /** The student is there from the first moment, whatever the live connection has told by then. */
  protected readonly people = computed<RoomSessionMember[]>(() => {
    const [user, room, members] = [this.user(), this.roomSession.room(), this.roomSession.members()];
    // Once the server's list names the user, it is taken as it is, so nobody appears twice.
    if (!user || !room || members.some(({ userId }) => userId === user.id)) return members;
    // Built from the account and the room. The time of joining is the moment of this computation,
    // and no minutes are counted yet.
    const self: RoomSessionMember = {
      userId: user.id,
      fullName: user.fullName,
      avatarUrl: user.avatarUrl ?? null,
      username: user.username ?? null,
      joinedAt: new Date().toISOString(),
      studyMinutes: 0,
      isHost: room.hostUserId === user.id,
    };
    return [self, ...members];
  });
  /**
   * The room's count and the member list can disagree, so the larger one wins. A count of 5 with 3
   * people listed gives 5; a count of 0 with just the user gives 1.
   */
  protected readonly onlineTotal = computed(() =>
    Math.max(this.roomSession.room()?.onlineCount ?? 0, this.people().length),
  );
  /**
   * Those counted but not named, 2 in the case of 5 and 3. It can't fall below zero, because the
   * total is at least the length of the list.
   */
  protected readonly unlisted = computed(() => this.onlineTotal() - this.people().length);

  protected minimize() {
    playLeaveAnimation(this.dialog()?.nativeElement, () => this.roomSession.minimize());
  }

  /**
   * Dismisses the question alone; the session isn't ended here.
   */
  protected closeConfirm() {
    playLeaveAnimation(this.question()?.nativeElement, () => this.roomSession.exitConfirm.set(false));
  }

  /**
   * Minimizes directly, without the animation, before the route changes to the member's profile.
   */
  protected openProfile({ userId }: RoomSessionMember) {
    this.roomSession.minimize();
    void this.router.navigate(['/users', userId]);
  }
}
