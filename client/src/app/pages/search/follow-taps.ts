/*
 * Decides what a tap on a follow button means from the person's followStatus, sends it, and writes
 * the result back into the list the tap came from. followingId serves as a lock for all rows: it
 * is set before a request and cleared on success and on failure. UserRow reads the three ids to
 * draw its button.
 */
import { inject, Injectable, signal } from '@angular/core';
import type { UserSearchRow } from '#contract/social';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { temporary } from '#app/core/temporary';
import type { PagedPeople } from '#app/features/social/paged-people';
import { SocialService } from '#app/features/social/social-service';

const CONFIRM_MS = 3000;

/**
 * What the follow buttons of a list do, one at a time. To unfollow takes a second tap. The answer counts also after
 * the page was left.
 */
@Injectable()
export class FollowTaps {
  private readonly social = inject(SocialService);
  private readonly notifications = inject(NotificationCenterService);
  /** Whose follow or unfollow is running. */
  readonly followingId = signal<string | null>(null);
  /** Whose unfollow waits for the second tap. */
  readonly confirmingId = temporary<string | null>(null, CONFIRM_MS);
  /**
   * The person tapped last. Unlike followingId it is not cleared when the request ends, so a row
   * can still tell that it was the one touched.
   */
  readonly touchedId = signal<string | null>(null);

  /**
   * From None a tap follows, and from Pending it withdraws the request at once. From Accepted the
   * first tap only shows the question for 3000 ms. A second tap on the same person within that
   * time unfollows, and a later one asks again.
   */
  tap(user: UserSearchRow, list: PagedPeople) {
    // While one request runs, taps on other people are dropped as well, not queued.
    if (this.followingId()) return;
    this.touchedId.set(user.id);
    if (user.followStatus === 'None') this.follow(user, list);
    else if (user.followStatus === 'Pending' || user.id === this.confirmingId()) this.unfollow(user, list);
    else this.confirmingId.show(user.id);
  }

  private follow({ id, fullName }: UserSearchRow, list: PagedPeople) {
    this.followingId.set(id);
    this.social.followUser(id).subscribe({
      next: ({ status }) => {
        this.followingId.set(null);
        // The row takes the status from the reply, since following can end in a request that still
        // has to be accepted.
        list.patch(id, { followStatus: status });
        if (status === 'Accepted') {
          this.tell(`${fullName} را دنبال کردی`, 'از این به بعد فعالیت‌هایش را می‌بینی.');
        } else {
          this.tell('درخواست دنبال کردن فرستاده شد', `بعد از تأیید ${fullName}، پروفایلش را می‌بینی.`);
        }
      },
      error: this.failed,
    });
  }

  private unfollow({ id, fullName }: UserSearchRow, list: PagedPeople) {
    // Cleared before the request, so if it fails the row is back at Accepted and needs two taps
    // again.
    this.confirmingId.clear();
    this.followingId.set(id);
    this.social.unfollowUser(id).subscribe({
      next: () => {
        this.followingId.set(null);
        list.patch(id, { followStatus: 'None' });
        this.tell(`دیگر ${fullName} را دنبال نمی‌کنی`, 'هر وقت خواستی می‌توانی دوباره دنبالش کنی.');
      },
      error: this.failed,
    });
  }

  /**
   * An arrow function in a field, because it is passed on as a bare callback. A method would lose
   * its this there, and followingId would stay set and block every further tap.
   */
  private readonly failed = (failure: unknown) => {
    this.followingId.set(null);
    toastRequestError(this.notifications, 'انجام نشد', failure, 'دوباره امتحان کن.');
  };

  private tell(title: string, body: string) {
    this.notifications.toast(title, body, 'success');
  }
}
