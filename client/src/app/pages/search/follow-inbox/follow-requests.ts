/*
 * Keeps the list of waiting follow requests and sends the answers to them. The list is loaded
 * through the social service and asked for again on revalidation or when a follow request is
 * notified. While an answer runs, its id stands in processingIds. Success takes the request out of
 * the loaded list without asking again, and failure leaves it there for another try.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { FollowRequest } from '#contract/social';
import { loading } from '#app/core/api/loading';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { whenNotified } from '#app/core/notifications/when-notified';
import { revalidation } from '#app/core/revalidation';
import { SocialService } from '#app/features/social/social-service';

/** Who waits to be let in. An answer counts also after the inbox was closed. */
@Injectable()
export class FollowRequests {
  private readonly social = inject(SocialService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly loaded = loading({
    ask: () => this.social.getPendingRequests(),
    reloadOn: revalidation,
  });
  readonly pending = computed(() => this.loaded.data() ?? []);
  /**
   * Replaced by a new Set on every change, because a signal compares by identity and would not
   * notice a Set changed in place.
   */
  private readonly _processingIds = signal<ReadonlySet<string>>(new Set());
  /** Those whose answer is on its way. */
  readonly processingIds = this._processingIds.asReadonly();

  constructor() {
    whenNotified('follow.request', () => this.loaded.reload());
  }

  /**
   * Sends on every call without looking at processingIds, so whoever offers the buttons has to
   * hold back a request that is listed there.
   */
  answer({ requestId }: FollowRequest, accept: boolean) {
    this._processingIds.update(ids => new Set(ids).add(requestId));
    // Takes out only this id, as answers to other requests may still be running.
    const settle = () =>
      this._processingIds.update(ids => new Set([...ids].filter(other => other !== requestId)));
    const answer = accept
      ? this.social.acceptFollowRequest(requestId)
      : this.social.rejectFollowRequest(requestId);
    // Nothing ties this subscription to the life of a view, so the reply is handled even when
    // nobody looks at the inbox any more.
    answer.subscribe({
      next: () => {
        settle();
        this.loaded.change(requests => requests.filter(request => request.requestId !== requestId));
        // A rejection gets no toast: the row going away is the only sign.
        if (accept) {
          this.notifications.toast('درخواست پذیرفته شد', 'حالا می‌تواند فعالیت‌هایت را ببیند.', 'success');
        }
      },
      error: (failure: unknown) => {
        settle();
        toastRequestError(this.notifications, 'انجام نشد', failure, 'دوباره امتحان کن.');
      },
    });
  }
}
