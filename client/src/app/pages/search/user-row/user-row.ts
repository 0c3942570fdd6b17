/*
 * Turns one found person into what a row shows: the marked name, the school line, and the state
 * and label of the follow button. The row sends nothing itself: it reports through its outputs and
 * reads from the page's shared FollowTaps whether a tap concerns its own person. A change in those
 * ids is therefore seen by all rows, but matters only to the one whose id matches.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { UserSearchRow } from '#contract/social';
import { highlightMatch } from '#app/shared/persian/search-text';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { FollowTaps } from '../follow-taps';

/** Somebody who was found, with the button that follows them. */
@Component({
  selector: 'li[app-user-row]',
  imports: [Icon, ProfileAvatar, RouterLink, Spinner],
  templateUrl: './user-row.html',
  styleUrl: './user-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-scroll-key]': "'u:' + user().id" },
})
export class UserRow {
  readonly user = input.required<UserSearchRow>();
  /** What stands out in the name. */
  readonly query = input('');
  readonly opened = output();
  readonly follow = output();
  protected readonly taps = inject(FollowTaps);

  protected readonly name = computed(() => highlightMatch(this.user().fullName, this.query()));
  /**
   * Whichever of the two is missing drops out together with its dot, and with neither the line is
   * an empty text.
   */
  protected readonly school = computed(() => {
    const { grade, field } = this.user();
    return [grade, field].filter(Boolean).join(' · ');
  });
  /**
   * True only while this person's request runs, though FollowTaps holds back taps on every row in
   * that time.
   */
  protected readonly isBusy = computed(() => this.taps.followingId() === this.user().id);
  protected readonly isTouched = computed(() => this.taps.touchedId() === this.user().id);
  /**
   * Adds Confirming to the statuses from the server: it replaces Accepted while this person's
   * unfollow waits for the second tap. When the time is over, the row falls back to Accepted by
   * itself.
   */
  protected readonly state = computed(() => {
    const { id, followStatus } = this.user();
    return followStatus === 'Accepted' && this.taps.confirmingId() === id ? 'Confirming' : followStatus;
  });
  /**
   * Says what the next tap will do, so it follows state and not followStatus. For someone already
   * followed, the first tap changes it from the Accepted text to the Confirming one.
   */
  protected readonly label = computed(() => {
    const { fullName } = this.user();
    return {
      None: `دنبال کردن ${fullName}`,
      Pending: `لغو درخواست دنبال کردن ${fullName}`,
      Confirming: `تأیید لغو دنبال کردن ${fullName}`,
      Accepted: `${fullName} را دنبال می‌کنید؛ برای لغو بزنید`,
    }[this.state()];
  });
}
