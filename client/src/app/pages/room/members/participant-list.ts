/*
 * Lists one page of members and works out the labels and the pager around it. Pages count from
 * zero, here and in `pageNumbers`. Paging, loading more, removing and reporting go to the parent
 * as outputs, and a new page comes back through `members` and `page`. The counts in the total
 * label follow a ramp tied to `ready`, and a timer marks the end of the rows' entrance.
 */
import { ChangeDetectionStrategy, Component, computed, effect, input, output, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { RoomMember } from '#contract/rooms';
import { clamp } from '#contract/rules/clamp';
import {
  avatarTint,
  displayNameOrDefault,
  faNumber,
  memberRoleLabel,
} from '#app/features/rooms/room-display';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { RoomIllustration } from '../illustration/room-illustration';
import { pageNumbers } from './page-numbers';

const PREVIEWED = 5;
const INTRO_MS = 1000;
const MIN_SHARE = 0.08;

/** The members of a room, a page at a time, with what they have studied there. */
@Component({
  selector: 'participant-list',
  imports: [Icon, ProfileAvatar, RoomIllustration, RouterLink],
  templateUrl: './participant-list.html',
  styleUrl: './participant-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ParticipantList {
  /** Those of the shown page. */
  readonly members = input.required<RoomMember[]>();
  readonly total = input(0);
  readonly onlineCount = input(0);
  /** The room's details are here. */
  readonly ready = input(true);
  /** How many members are expected. */
  readonly placeholders = input(5);
  readonly loading = input(false);
  readonly hasMore = input(false);
  readonly page = input(0);
  readonly pageSize = input(10);
  readonly maxReachablePage = input(0);
  readonly canManage = input(false);
  readonly meId = input('');
  readonly previous = output();
  readonly goTo = output<number>();
  readonly loadMore = output();
  readonly removed = output<RoomMember>();
  readonly reported = output<RoomMember>();

  protected readonly fa = faNumber;
  protected readonly role = memberRoleLabel;
  protected readonly tint = avatarTint;
  protected readonly nameOf = (member: RoomMember) => displayNameOrDefault(member.fullName);

  protected readonly skeletons = computed(() => Array.from({ length: clamp(this.placeholders(), 2, 6) }));
  protected readonly preview = computed(() => this.members().slice(0, PREVIEWED));
  /**
   * Members beyond those at hand: 23 in total with 10 here leave 13. A total that lags behind the
   * list gives 0 and no negative number.
   */
  protected readonly overflow = computed(() => Math.max(0, this.total() - this.members().length));
  private readonly ramp = animatedProgress(this.ready);
  protected readonly totalLabel = computed(() => {
    const counted = (count: number) => faNumber(Math.round(count * this.ramp()));
    return `${counted(this.total())} نفر، ${counted(this.onlineCount())} آنلاین`;
  });

  /**
   * 23 members at 10 a page make 3 pages. An empty room still has one page, and a page size of 0
   * is raised to 1 before the division.
   */
  protected readonly pageCount = computed(() =>
    Math.max(1, Math.ceil(this.total() / Math.max(1, this.pageSize()))),
  );
  protected readonly pageItems = computed(() => pageNumbers(this.pageCount(), this.page()));
  protected readonly rangeLabel = computed(() => {
    const [total, shown] = [this.total(), this.members().length];
    if (!total || !shown) return '';
    // The third page of 23 members by tens begins at 2 * 10 + 1 = 21 and ends at 23 with its 3
    // rows. The total caps the end.
    const first = this.page() * this.pageSize() + 1;
    return faNumber(`${first}–${Math.min(first + shown - 1, total)} از ${total} نفر`);
  });

  /**
   * The leading 0 keeps an empty list from giving `-Infinity`.
   */
  private readonly mostMinutes = computed(() =>
    Math.max(0, ...this.members().map(member => member.studyMinutes)),
  );
  /** The first rows come in one after the other, later ones are just there. */
  protected readonly introDone = signal(false);

  constructor() {
    // A computed of its own, so that a new list of members doesn't restart the timer as long as
    // the answer stays true.
    const hasBegun = computed(() => this.ready() && this.members().length > 0);
    effect(onCleanup => {
      if (!hasBegun()) return;
      const timer = setTimeout(() => this.introDone.set(true), INTRO_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }

  /** Of the study bar: one who has studied at all can be told from one who hasn't. */
  protected share({ studyMinutes }: RoomMember): number {
    return this.mostMinutes() ? Math.max(MIN_SHARE, studyMinutes / this.mostMinutes()) : 0;
  }

  protected meta({ isOnline, studyMinutes }: RoomMember): string {
    const minutes = studyMinutes > 0 && faNumber(studyMinutes);
    if (isOnline) return minutes ? `آنلاین، ${minutes} دقیقه` : 'آنلاین';
    return minutes ? `${minutes} دقیقه مطالعه` : 'آفلاین';
  }

  protected onPage(page: number) {
    // Refuses a page while another one loads, the current page, and those past `maxReachablePage`,
    // which is 0 unless the parent sets it.
    if (!this.loading() && page !== this.page() && page <= this.maxReachablePage()) this.goTo.emit(page);
  }
}
