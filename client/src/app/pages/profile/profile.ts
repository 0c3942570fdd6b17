import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  inputBinding,
  outputBinding,
  signal,
} from '@angular/core';
import { Router } from '@angular/router';
import type { TimelineItem } from '#contract/profile';
import { saving } from '#app/core/api/saving';
import { environment } from '#app/core/environment';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { toastRequestError } from '#app/core/notifications/toasts';
import type { ProfileForm } from '#app/core/profile/profile-form';
import { publicProfileUrl } from '#app/core/profile/profile-rules';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SplashController } from '#app/core/splash-controller';
import { temporary } from '#app/core/temporary';
import { inkForAccent, normaliseAccent } from '#app/features/profile/accent';
import { ProfileActivity } from '#app/features/profile/activity/profile-activity';
import { ProfileBadges } from '#app/features/profile/badges/profile-badges';
import { ProfileCoverBar } from '#app/features/profile/cover-bar/profile-cover-bar';
import { ProfileIdentityCard } from '#app/features/profile/identity-card/profile-identity-card';
import { ProfileTimeline } from '#app/features/profile/roadmap/profile-timeline';
import { ProfileStatsCard } from '#app/features/profile/stats/profile-stats-card';
import type { ProfileTab } from '#app/features/profile/tabs/profile-tab-list';
import { ProfileTabs } from '#app/features/profile/tabs/profile-tabs';
import type { PeopleKind } from '#app/features/social/people-sheet/people-kind';
import { Fa } from '#app/shared/persian/fa';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import type { EditorTab } from './editor/profile-editor';
import { MyProfileStore } from './my-profile-store';

const SHARED_MS = 1800;

/** The student's own profile, and the way to change all of it. */
@Component({
  selector: 'app-profile',
  imports: [
    ConfirmDialog,
    Fa,
    Icon,
    LazyPart,
    ProfileActivity,
    ProfileBadges,
    ProfileCoverBar,
    ProfileIdentityCard,
    ProfileStatsCard,
    ProfileTabs,
    ProfileTimeline,
    SectionState,
  ],
  providers: [MyProfileStore],
  templateUrl: './profile.html',
  styleUrls: ['../../features/profile/profile-page.css', './profile.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.--accent]': 'accent()', '[style.--accent-ink]': 'ink()' },
})
export class Profile {
  protected readonly store = inject(MyProfileStore);
  private readonly session = inject(AuthSessionService);
  private readonly profiles = inject(ProfileService);
  private readonly notifications = inject(NotificationCenterService);
  private readonly router = inject(Router);

  protected readonly user = this.store.user;
  protected readonly tab = signal<ProfileTab>('overview');
  protected readonly accent = computed(() => normaliseAccent(this.user()?.accentColor));
  protected readonly ink = computed(() => inkForAccent(this.accent()));
  protected readonly link = computed(() => publicProfileUrl(this.user() ?? {}, environment.webUrl));
  protected readonly badgeMarks = computed(() =>
    this.store
      .achievements()
      .filter(({ earned }) => earned)
      .slice(0, 3),
  );
  protected readonly tabCounts = computed(() => ({
    roadmap: this.store.timelineCount(),
    badges: this.store.earnedCount(),
  }));

  protected readonly people = signal<PeopleKind | null>(null);
  protected readonly shareOpen = signal(false);
  protected readonly shared = temporary(false, SHARED_MS);
  protected readonly editor = signal<{ tab: EditorTab; field: keyof ProfileForm | null } | null>(null);
  /** Without an entry it is for a new one. */
  protected readonly milestone = signal<{ entry: TimelineItem | null } | null>(null);
  protected readonly deleting = signal<TimelineItem | null>(null);
  protected readonly deletion = saving();
  protected readonly confirmLogout = signal(false);

  protected readonly shareSheet = lazySheet(
    () => import('#app/features/profile/share/profile-share-sheet'),
    module => module.ProfileShareSheet,
    () => this.shareOpen.set(false),
    inputBinding('url', this.link),
    inputBinding('isPrivate', () => this.user()?.isPublic === false),
    inputBinding('hasUsername', () => !!this.user()?.username),
    inputBinding('fullName', () => this.user()?.fullName ?? ''),
    inputBinding('accent', this.accent),
    outputBinding('goUsername', () => this.openEditor('info', 'username')),
    outputBinding('goPrivacy', () => this.openEditor('privacy')),
    outputBinding<'copied' | 'shared'>('done', how => this.onShareDone(how)),
  );
  protected readonly peopleSheet = lazySheet(
    () => import('#app/features/social/people-sheet/people-sheet'),
    module => module.PeopleSheet,
    () => this.people.set(null),
    inputBinding('userId', () => this.user()?.id),
    inputBinding('kind', this.people),
    outputBinding<PeopleKind>('kindChange', kind => this.people.set(kind)),
    outputBinding<string>('picked', id => this.goToUser(id)),
  );
  protected readonly profileEditor = lazySheet(
    () => import('./editor/profile-editor'),
    module => module.ProfileEditor,
    () => this.editor.set(null),
    inputBinding('user', this.user),
    inputBinding('presets', this.store.presets),
    inputBinding('accent', this.accent),
    inputBinding('initialTab', () => this.editor()?.tab),
    inputBinding('focusField', () => this.editor()?.field),
  );
  protected readonly milestoneEditor = lazySheet(
    () => import('./milestone-editor/milestone-editor'),
    module => module.MilestoneEditor,
    () => this.milestone.set(null),
    inputBinding('entry', () => this.milestone()?.entry),
    inputBinding('accent', this.accent),
    outputBinding<TimelineItem>('saved', item => this.store.upsertMilestone(item)),
  );

  constructor() {
    effect(() => {
      if (this.tab() === 'activity') this.store.ensureRhythm();
    });
    const splash = inject(SplashController);
    effect(() => {
      if (!splash.done()) return;
      for (const part of [this.profileEditor, this.milestoneEditor, this.shareSheet, this.peopleSheet]) {
        part.load().catch(() => undefined); // asked for again then
      }
    });
  }

  /** The editor begins with the whole record, or it would save what it lacks as empty. */
  protected openEditor(tab: EditorTab = 'info', field: keyof ProfileForm | null = null) {
    const open = () => {
      this.shareOpen.set(false);
      this.editor.set({ tab, field });
    };
    if (this.session.profileLoaded()) return open();
    this.session.loadCurrentUser().subscribe(() => {
      if (this.session.profileLoaded()) return open();
      const body = 'اینترنت را بررسی کن و دوباره بزن.';
      this.notifications.toast('اطلاعات پروفایل هنوز نیامده', body, 'error');
    });
  }

  protected goToUser(id: string) {
    this.people.set(null);
    void this.router.navigate(['/users', id]);
  }

  protected onShareDone(how: 'copied' | 'shared') {
    this.shared.show(true);
    if (how === 'copied') {
      this.notifications.toast('لینک کپی شد', 'لینک پروفایلت آماده‌ی فرستادن است.', 'success');
    }
  }

  protected deleteMilestone({ id }: TimelineItem) {
    this.deletion.run(this.profiles.deleteMilestone(id), {
      done: () => {
        this.store.removeMilestone(id);
        this.deleting.set(null);
        this.notifications.toast('حذف شد', 'لحظه‌ی مهم از نقشه‌ات برداشته شد.', 'success');
      },
      failed: failure => {
        toastRequestError(this.notifications, 'حذف نشد', failure, 'دوباره بزن.');
        return true;
      },
    });
  }

  protected logout() {
    this.confirmLogout.set(false);
    void this.session.signOut();
  }
}
