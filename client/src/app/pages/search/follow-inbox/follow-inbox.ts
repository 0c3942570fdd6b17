/*
 * Hands the page's FollowRequests to the template. The instance is provided by Search, so it
 * outlives this component, and answers that are still on their way are not lost when the inbox
 * closes.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UiButton } from '#app/shared/widgets/button/button';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { FollowRequests } from './follow-requests';

@Component({
  selector: 'app-follow-inbox',
  imports: [ProfileAvatar, RouterLink, Spinner, UiButton],
  templateUrl: './follow-inbox.html',
  styleUrl: './follow-inbox.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FollowInbox {
  protected readonly requests = inject(FollowRequests);
}
