/*
 * Loads another user's profile and derives from it what the page may show. show sets the id, a
 * valid id makes the view load, and the flags computed from that view decide whether the heatmap,
 * week, rhythm and timeline get a user to ask about. Achievements and progress are worked out from
 * the loaded profile, not requested. Everything hangs on signals, so a new id or a changed profile
 * flows through without further calls.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { map } from 'rxjs';
import type { UserProfileView } from '#contract/profile';
import { errorStatusOf } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { pagedList } from '#app/core/api/paged-list';
import { ProfileService } from '#app/core/profile/profile-service';
import { revalidation } from '#app/core/revalidation';
import { AnalyticsApi } from '#app/features/analytics/analytics-api';
import { studyYear } from '#app/features/profile/heatmap/study-year';
import { newestFirst } from '#app/features/profile/roadmap/roadmap-order';
import { loadLastWeek } from '#app/features/profile/stats/last-days-minutes';
import type { ProfileTab } from '#app/features/profile/tabs/profile-tab-list';
import { evaluateAchievements } from '#app/shared/achievements/evaluate-achievements';

const RHYTHM_DAYS = 90;
/** A user who is not there, a reply without success, and an ended session, which is told elsewhere. */
const NOT_FOUND = [404, 200, 401];

/** Somebody's profile, as far as its owner shows it: what is hidden is not asked for either. */
@Injectable()
export class UserProfileStore {
  private readonly profiles = inject(ProfileService);
  private readonly analytics = inject(AnalyticsApi);

  /**
   * Null until show is first called, which keeps "not told yet" apart from an id that is invalid.
   */
  private readonly id = signal<string | null>(null);
  /**
   * One to 64 letters, digits, underscores or hyphens; otherwise undefined, and an id of another
   * form never reaches the request.
   */
  private readonly validId = computed(() => /^[\w-]{1,64}$/.exec(this.id() ?? '')?.[0]);
  private readonly view = loading({
    question: this.validId,
    ask: id => this.profiles.getPublicProfile(id),
    reloadOn: revalidation,
    fallback: 'پروفایل باز نشد. دوباره بزن.',
  });
  /** The student's own has a page of its own. */
  readonly isSelf = computed(() => !!this.view.data()?.isSelf);
  /**
   * Null for the student's own profile too, which turns off every flag and question below.
   */
  readonly profile = computed(() => (this.isSelf() ? null : (this.view.data() ?? null)));
  /** Why there is no profile to show. */
  readonly trouble = computed(() => {
    // A malformed id starts no request that could fail, so it is reported here. An empty string
    // counts as malformed, null does not.
    if (this.id() !== null && !this.validId()) return { notFound: true, message: '' };
    if (this.view.phase() !== 'error') return null;
    // A failure without a status becomes 0, which is not in the list, so it shows as an ordinary
    // error with its message.
    const notFound = NOT_FOUND.includes(errorStatusOf(this.view.failure()) ?? 0);
    return { notFound, message: this.view.error() };
  });
  readonly presets = this.profiles.presets;

  private readonly sees = (part: 'showActivity' | 'showTimeline' | 'showStats' | 'showBadges') => {
    const profile = this.profile();
    // canView outranks the single flags: a closed profile shows none of its parts, whatever they
    // say.
    return !!profile?.canView && profile[part];
  };
  readonly showActivity = computed(() => this.sees('showActivity'));
  readonly showTimeline = computed(() => this.sees('showTimeline'));
  readonly showStats = computed(() => this.sees('showStats'));
  readonly showBadges = computed(() => this.sees('showBadges'));
  /**
   * Without a profile every flag is false, so all four tabs are hidden.
   */
  readonly hiddenTabs = computed<ProfileTab[]>(() => {
    const shown: Record<ProfileTab, boolean> = {
      overview: this.showActivity() || this.showTimeline(),
      activity: this.showActivity(),
      roadmap: this.showTimeline(),
      badges: this.showBadges() && this.showStats(),
    };
    return (Object.keys(shown) as ProfileTab[]).filter(tab => !shown[tab]);
  });

  /**
   * Shared by the heatmap, the week and the rhythm, so all three follow the same user and have no
   * one to ask about while activity is hidden.
   */
  private readonly activeId = () => (this.showActivity() ? this.profile()?.id : undefined);
  /** The year stays from one user to the next. */
  readonly heatmap = studyYear({
    question: this.activeId,
    ask: (year, id) => this.analytics.getUserJalaliHeatmap(id, year),
  });
  readonly week = loading({
    question: this.activeId,
    ask: id => loadLastWeek((from, to) => this.analytics.getUserHeatmapRange(id, from, to)),
  });
  readonly rhythm = loading({
    question: this.activeId,
    ask: id => this.analytics.getUserActivityRhythm(id, RHYTHM_DAYS),
  });
  readonly timeline = pagedList({
    question: () => (this.showTimeline() ? this.profile()?.id : undefined),
    // A null next marks the end of the list, whatever cursor came with the last page.
    ask: (id, cursor: string | undefined) =>
      this.profiles
        .getTimeline(id, cursor)
        .pipe(map(({ items, hasMore, nextCursor }) => ({ items, next: hasMore ? nextCursor : null }))),
    fallback: 'خط زمانی باز نشد.',
  });
  /**
   * Chosen among the pages loaded so far, not the whole timeline.
   */
  readonly recentMilestones = computed(() => newestFirst(this.timeline.items()).slice(0, 3));

  /** Their level's next step is nobody else's business. */
  readonly progress = computed(() => {
    const profile = this.showStats() && this.profile();
    if (!profile) return null;
    const { id: userId, totalXp, level, streak, totalStudyMinutes } = profile;
    return { userId, totalXp, level, streak, totalStudyMinutes, xpToNextLevel: 0, levelProgress: 0 };
  });
  readonly achievements = computed(() => {
    const profile = this.showStats() && this.profile();
    if (!profile) return [];
    // Days with study in the heatmap's loaded year; 0 while that is missing or activity is hidden.
    const activeDays = (this.heatmap.data()?.entries ?? []).filter(({ minutes }) => minutes > 0).length;
    return evaluateAchievements({ ...profile, activeDays });
  });
  /** Null until the days have been counted. */
  readonly earnedCount = computed(() => {
    // Only visible activity is worth waiting for: when it is hidden the heatmap has no question,
    // and the count goes ahead with 0 active days.
    const isWaiting = this.showActivity() && this.heatmap.phase() === 'loading';
    return this.profile() && !isWaiting ? this.achievements().filter(({ earned }) => earned).length : null;
  });

  constructor() {
    loading({ ask: () => this.profiles.getPresets() }); // without them pictures lack their ready-made looks
  }

  show(id: string) {
    this.id.set(id);
  }

  reload() {
    this.view.reload();
  }

  /** Unless another profile is shown by now. */
  change(id: string, edit: (profile: UserProfileView) => Partial<UserProfileView>): boolean {
    // An answer can arrive after the page has moved on, and must not be written into another
    // user's profile. The result tells the caller whether the edit was applied.
    if (this.profile()?.id !== id) return false;
    this.view.change(profile => ({ ...profile, ...edit(profile) }));
    return true;
  }
}
