/*
 * Shows another user's profile and lets the student follow, unfollow and share it. The id from the
 * route is passed to the store, whose signals feed the header, the tabs and the sheets. Following
 * calls the social service, then patches both the search results and the shown profile, and
 * reloads where the answer may change what is visible. The tab, the people sheet and the share
 * sheet are linked signals, so they reset when another user comes into view. The student's own id
 * leads to the own profile page instead.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  inputBinding,
  linkedSignal,
  outputBinding,
  signal,
} from '@angular/core';
import { Router } from '@angular/router';
import type { UserProfileView } from '#contract/profile';
import { environment } from '#app/core/environment';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import { whenNotified } from '#app/core/notifications/when-notified';
import { publicProfileUrl } from '#app/core/profile/profile-rules';
import { temporary } from '#app/core/temporary';
import { inkForAccent, normaliseAccent } from '#app/features/profile/accent';
import { ProfileActivity } from '#app/features/profile/activity/profile-activity';
import { ProfileBadges } from '#app/features/profile/badges/profile-badges';
import { ProfileCoverBar } from '#app/features/profile/cover-bar/profile-cover-bar';
import { ProfileIdentityCard } from '#app/features/profile/identity-card/profile-identity-card';
import { ProfileTimeline } from '#app/features/profile/roadmap/profile-timeline';
import { ProfileStatsCard } from '#app/features/profile/stats/profile-stats-card';
import { type ProfileTab, profileTabList } from '#app/features/profile/tabs/profile-tab-list';
import { ProfileTabs } from '#app/features/profile/tabs/profile-tabs';
import type { PeopleKind } from '#app/features/social/people-sheet/people-kind';
import { SocialService } from '#app/features/social/social-service';
import { UserSearchStore } from '#app/features/social/user-search-store';
import { BackButton } from '#app/shared/widgets/back-button/back-button';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { UserProfileStore } from './user-profile-store';

const SHARED_MS = 1800;

/** Somebody else's profile, as far as its owner shows it. */
@Component({
  selector: 'app-user-profile',
  imports: [
    BackButton,
    Icon,
    LazyPart,
    ProfileActivity,
    ProfileBadges,
    ProfileCoverBar,
    ProfileIdentityCard,
    ProfileStatsCard,
    ProfileTabs,
    ProfileTimeline,
    UiButton,
  ],
  providers: [UserProfileStore],
  templateUrl: './user-profile.html',
  styleUrls: ['../../features/profile/profile-page.css', './user-profile.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.--accent]': 'accent()', '[style.--accent-ink]': 'ink()' },
})
export class UserProfilePage {
  /** From the address. */
  readonly id = input('');
  /**
   * Provided by this component, so it lives and ends with the page. It does outlast a change of
   * id, which is why late answers are checked against the user now shown.
   */
  protected readonly store = inject(UserProfileStore);
  private readonly social = inject(SocialService);
  private readonly found = inject(UserSearchStore);
  private readonly notifications = inject(NotificationCenterService);
  private readonly router = inject(Router);

  protected readonly profile = this.store.profile;
  protected readonly accent = computed(() => normaliseAccent(this.profile()?.accentColor));
  protected readonly ink = computed(() => inkForAccent(this.accent()));
  protected readonly counts = computed(() => {
    const profile = this.profile();
    return profile && { followers: profile.followersCount, following: profile.followingCount };
  });
  /**
   * Null stands for a count that is unknown or not to be shown, as distinct from 0.
   */
  protected readonly tabCounts = computed(() => ({
    roadmap: this.store.showTimeline() ? (this.profile()?.milestonesCount ?? null) : null,
    badges: this.store.earnedCount(),
  }));
  /**
   * The first three earned ones, in the order that the evaluation returns them.
   */
  protected readonly badgeMarks = computed(() =>
    this.store
      .achievements()
      .filter(({ earned }) => earned)
      .slice(0, 3),
  );
  /** Stays as long as its owner shows it; for another user it is the first one again. */
  protected readonly tab = linkedSignal<{ id?: string; hidden: ProfileTab[] }, ProfileTab>({
    // Both parts matter: a new id drops the chosen tab, and a change in what is hidden drops it
    // only if it is now among the hidden ones.
    source: () => ({ id: this.profile()?.id, hidden: this.store.hiddenTabs() }),
    computation: ({ id, hidden }, previous) =>
      previous && previous.source.id === id && !hidden.includes(previous.value)
        ? previous.value
        : (profileTabList.find(tab => !hidden.includes(tab.id))?.id ?? 'overview'),
  });
  /**
   * False when every tab in the list is hidden, as when there is no profile.
   */
  protected readonly hasTabs = computed(() => this.store.hiddenTabs().length < profileTabList.length);

  /**
   * Shared by follow and unfollow, so neither starts while the other is under way.
   */
  protected readonly followLoading = signal(false);
  /** Closes when another profile opens. */
  protected readonly people = linkedSignal<string, PeopleKind | null>({
    source: this.id,
    // Linked to the address, not the loaded profile, so the sheet closes before the next user's
    // data arrives.
    computation: () => null,
  });
  protected readonly shareOpen = linkedSignal<string, boolean>({ source: this.id, computation: () => false });
  protected readonly link = computed(() => {
    const { handle = null, id = '' } = this.profile() ?? {};
    // The fallback by id serves profiles for which no public address can be made.
    return publicProfileUrl({ handle }, environment.webUrl) ?? `${environment.webUrl}/users/${id}`;
  });
  protected readonly shared = temporary(false, SHARED_MS);

  /**
   * The inputs are bound to signals and functions, so an open sheet keeps up with the profile.
   */
  protected readonly shareSheet = lazySheet(
    () => import('#app/features/profile/share/profile-share-sheet'),
    module => module.ProfileShareSheet,
    () => this.shareOpen.set(false),
    inputBinding('own', () => false),
    inputBinding('url', this.link),
    inputBinding('fullName', () => this.profile()?.fullName ?? ''),
    inputBinding('accent', this.accent),
    outputBinding<'copied' | 'shared'>('done', how => this.onShareDone(how)),
  );
  /**
   * The sheet reports a switch between kinds through kindChange, and writing it back to people
   * keeps the two in step.
   */
  protected readonly peopleSheet = lazySheet(
    () => import('#app/features/social/people-sheet/people-sheet'),
    module => module.PeopleSheet,
    () => this.people.set(null),
    inputBinding('userId', () => this.profile()?.id),
    inputBinding('own', () => false),
    inputBinding('kind', this.people),
    outputBinding<PeopleKind>('kindChange', kind => this.people.set(kind)),
    outputBinding<string>('picked', id => this.goToUser(id)),
  );

  constructor() {
    // An effect, because the input has no value from the route yet in the constructor, and it can
    // change while the page stays.
    effect(() => this.store.show(this.id()));
    effect(() => {
      // Replaces the history entry; otherwise going back would land here and be sent forward
      // again.
      if (this.store.isSelf()) void this.router.navigateByUrl('/profile', { replaceUrl: true });
    });
    // Acceptance happens on the other user's side, so only a notification can tell this page about
    // it.
    whenNotified('follow.accepted', ({ actionUrl }) => this.showAcceptedProfile(actionUrl));
  }

  protected openBadges() {
    // Selecting a hidden tab would show an empty part, so the request is ignored.
    if (!this.store.hiddenTabs().includes('badges')) this.tab.set('badges');
  }

  /** What the answer changes shows only while this user is still looked at; the toast names them, so it always comes. */
  protected follow({ id, fullName }: UserProfileView) {
    if (this.followLoading()) return;
    this.followLoading.set(true);
    this.social.followUser(id).subscribe({
      next: ({ status }) => {
        this.followLoading.set(false);
        // Done whichever profile is shown now, since the search results hold this user regardless.
        this.found.patchFollow(id, status);
        const isAccepted = status === 'Accepted';
        // Only acceptance counts as a follower: from 12 it goes to 13, while a request that still
        // waits leaves it at 12.
        const isShown = this.store.change(id, ({ followersCount }) => ({
          followStatus: status,
          followersCount: followersCount + (isAccepted ? 1 : 0),
        }));
        if (!isAccepted) {
          return this.tell('درخواست فرستاده شد', 'بعد از تأیید، می‌توانی پروفایل را ببینی.');
        }
        this.tell(`${fullName} را دنبال کردی`, 'از این به بعد فعالیت‌هایش را می‌بینی.');
        // Being accepted can open parts that were closed before, and only a fresh answer contains
        // them.
        if (isShown) this.store.reload();
      },
      error: (failure: unknown) => this.failed('دنبال نشد', failure),
    });
  }

  /** Also withdraws a request. */
  protected unfollow({ id, fullName, followStatus, isPublic }: UserProfileView) {
    if (this.followLoading()) return;
    // Taken from the profile as it was when pressed, because the status is overwritten below.
    const wasFollowing = followStatus === 'Accepted';
    this.followLoading.set(true);
    this.social.unfollowUser(id).subscribe({
      next: () => {
        this.followLoading.set(false);
        this.found.patchFollow(id, 'None');
        // Withdrawing a request leaves 12 followers at 12, while ending a follow makes it 11. The
        // count never drops below 0.
        const isShown = this.store.change(id, ({ followersCount }) => ({
          followStatus: 'None',
          followersCount: Math.max(0, followersCount - (wasFollowing ? 1 : 0)),
        }));
        if (!wasFollowing) return this.tell('درخواست لغو شد', 'درخواستی که فرستاده بودی برداشته شد.');
        this.tell(`دیگر ${fullName} را دنبال نمی‌کنی`, 'هر وقت خواستی می‌توانی دوباره دنبالش کنی.');
        // A profile that is not public may close again once the student no longer follows it, so
        // what is on screen is fetched anew. A public one needs only the local edit.
        if (isShown && !isPublic) this.store.reload();
      },
      error: (failure: unknown) => this.failed('انجام نشد', failure),
    });
  }

  /** The owner has just agreed to be followed, while the student looks at the closed profile. */
  private showAcceptedProfile(address: string | null) {
    const profile = this.profile();
    // Reloads only if this very user was asked and the answer is still pending here; an acceptance
    // by somebody else changes nothing on this page.
    if (profile?.followStatus === 'Pending' && address === `/users/${profile.id}`) this.store.reload();
  }

  protected goToUser(id: string) {
    // Needed although a new id closes the sheet as well: picking the user already shown leaves the
    // id as it is.
    this.people.set(null);
    void this.router.navigate(['/users', id]);
  }

  protected onShareDone(how: 'copied' | 'shared') {
    // The mark appears for both outcomes, but only copying gets a toast.
    this.shared.show(true);
    if (how === 'copied') this.tell('لینک کپی شد', 'لینک پروفایل آماده‌ی فرستادن است.');
  }

  private failed(title: string, failure: unknown) {
    // Must be released on failure too, or both follow and unfollow would stay blocked.
    this.followLoading.set(false);
    toastRequestError(this.notifications, title, failure, 'دوباره امتحان کن.');
  }

  private tell(title: string, body: string) {
    this.notifications.toast(title, body, 'success');
  }
}
