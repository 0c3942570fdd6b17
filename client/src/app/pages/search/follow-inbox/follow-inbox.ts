import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { FollowRequest } from '#contract/social';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { SocialService } from '#app/features/social/social-service';
import { IgnoreDoubleTap } from '#app/shared/forms/ignore-double-tap';
import { UiButton } from '#app/shared/widgets/button/button';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Spinner } from '#app/shared/widgets/spinner/spinner';

/** Who waits to be let in. */
@Component({
  selector: 'app-follow-inbox',
  imports: [ProfileAvatar, RouterLink, Spinner, UiButton],
  hostDirectives: [IgnoreDoubleTap],
  templateUrl: './follow-inbox.html',
  styleUrl: './follow-inbox.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FollowInbox {
  readonly requests = input.required<readonly FollowRequest[]>();
  readonly answered = output<FollowRequest>();
  protected readonly processingId = signal<string | null>(null);
  private readonly social = inject(SocialService);
  private readonly notifications = inject(NotificationCenterService);

  protected answer(request: FollowRequest, accept: boolean) {
    const { requestId } = request;
    this.processingId.set(requestId);
    const answer = accept
      ? this.social.acceptFollowRequest(requestId)
      : this.social.rejectFollowRequest(requestId);
    answer.subscribe({
      next: () => {
        this.processingId.set(null);
        this.answered.emit(request);
        if (accept) {
          this.notifications.toast('درخواست پذیرفته شد', 'حالا می‌تواند فعالیت‌هایت را ببیند.', 'success');
        }
      },
      error: (failure: unknown) => {
        this.processingId.set(null);
        toastRequestError(this.notifications, 'انجام نشد', failure, 'دوباره امتحان کن.');
      },
    });
  }
}
