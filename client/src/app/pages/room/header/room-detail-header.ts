/*
 * Derives what the header of a room shows from its inputs and the appearance mode, through
 * computed signals, and hands actions to the parent through outputs. The room may be null, so the
 * accent, its percentage, the icon and the badge pass null on until there is one. `ready` is tied
 * to the ramp that scales the online count.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import type { RoomSummary } from '#contract/rooms';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import {
  accentKeepPercent,
  faNumber,
  relativeAgo,
  roomAccent,
  roomIcon,
  roomVisibilityBadge,
} from '#app/features/rooms/room-display';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

/** What a room is, and what can be done in it, on the room's own colour. */
@Component({
  selector: 'room-detail-header',
  imports: [Icon, Spinner],
  templateUrl: './room-detail-header.html',
  styleUrl: './room-detail-header.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomDetailHeader {
  /** Known from the list before its details are here. */
  readonly room = input<RoomSummary | null>(null);
  /** The details are here. */
  readonly ready = input(false);
  readonly onlineCount = input(0);
  readonly isMember = input(false);
  readonly inSession = input(false);
  readonly busy = input(false);
  readonly canInvite = input(false);
  readonly canManage = input(false);
  readonly live = input(true);
  readonly primary = output();
  readonly invite = output();
  readonly manage = output();

  protected readonly fa = faNumber;
  /** Nobody is there, or it cannot be told who. */
  protected readonly isQuiet = computed(() => !this.live() || this.onlineCount() === 0);
  private readonly isDark = inject(AppearanceService).isDark;
  private readonly ramp = animatedProgress(this.ready);
  /**
   * The ramp scales the count and rounding keeps it whole: 7 online at a ramp of 0.5 show as 4.
   */
  protected readonly onlineShown = computed(() => Math.round(this.onlineCount() * this.ramp()));
  protected readonly accent = computed(() => this.room() && roomAccent(this.room()!));
  /**
   * Follows both the accent and the dark mode, so a change of either gives a new percentage, with
   * its sign ready for CSS.
   */
  protected readonly keep = computed(
    () => this.accent() && `${accentKeepPercent(this.accent()!, this.isDark())}%`,
  );
  protected readonly icon = computed(() => this.room() && roomIcon(this.room()!));
  protected readonly badge = computed(() => {
    const room = this.room();
    return room && roomVisibilityBadge(room.visibility, room.isPublic);
  });
  protected readonly lastActive = computed(() => relativeAgo(this.room()?.lastActiveAt));
  /**
   * The order decides: while `busy` is set nothing else counts, and a session only matters to a
   * member.
   */
  protected readonly label = computed(() => {
    if (this.busy()) return 'در حال ورود';
    if (!this.isMember()) return 'عضویت در اتاق';
    return this.inSession() ? 'ادامه مطالعه' : 'شروع مطالعه در اتاق';
  });
}
