import { computed, inject, Injectable, signal } from '@angular/core';
import { map } from 'rxjs';
import type { TimelineItem } from '#contract/profile';
import { loading } from '#app/core/api/loading';
import { pagedList } from '#app/core/api/paged-list';
import { ProfileService } from '#app/core/profile/profile-service';
import { revalidation } from '#app/core/revalidation';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { AnalyticsApi } from '#app/features/analytics/analytics-api';
import { studyYear } from '#app/features/profile/heatmap/study-year';
import { newestFirst } from '#app/features/profile/roadmap/roadmap-order';
import { loadLastWeek } from '#app/features/profile/stats/last-days-minutes';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { StudyChanges } from '#app/features/study/study-changes';
import { evaluateAchievements } from '#app/shared/achievements/evaluate-achievements';

const RHYTHM_DAYS = 90;

/** Everything that the student's own profile shows. It lives as long as the page. */
@Injectable()
export class MyProfileStore {
  private readonly profiles = inject(ProfileService);
  private readonly session = inject(AuthSessionService);
  private readonly analytics = inject(AnalyticsApi);
  private readonly progressService = inject(GamificationProgressService);
  private readonly studyChanges = inject(StudyChanges).changes;

  readonly user = this.session.user;
  private readonly userId = () => this.user()?.id;
  readonly presets = this.profiles.presets;
  readonly progress = this.progressService.progress;
  readonly progressState = computed(() => {
    if (this.progress()) return 'ready';
    return this.progressService.loaded() ? 'error' : 'loading';
  });

  readonly counts = loading({
    question: this.userId,
    ask: id =>
      this.profiles.getPublicProfile(id).pipe(
        map(({ followersCount, followingCount }) => ({
          followers: followersCount,
          following: followingCount,
        })),
      ),
  });

  readonly heatmap = studyYear({
    ask: year => this.analytics.getJalaliHeatmap(year),
    reloadOn: this.studyChanges,
  });

  /** Minutes on each of the last days, today last. */
  readonly week = loading({
    ask: () => loadLastWeek((from, to) => this.analytics.getHeatmapRange(from, to)),
    reloadOn: this.studyChanges,
  });

  private readonly wantsRhythm = signal(false);
  readonly rhythm = loading({
    question: () => this.wantsRhythm() || undefined,
    ask: () => this.analytics.getActivityRhythm(RHYTHM_DAYS),
  });

  readonly timeline = pagedList({
    question: this.userId,
    ask: (id, cursor: string | undefined) =>
      this.profiles
        .getTimeline(id, cursor)
        .pipe(map(({ items, hasMore, nextCursor }) => ({ items, next: hasMore ? nextCursor : null }))),
    reloadOn: revalidation,
    fallback: 'خط زمانی باز نشد.',
  });
  readonly recentMilestones = computed(() => newestFirst(this.timeline.items()).slice(0, 3));
  readonly timelineCount = computed(() =>
    isThere(this.timeline.phase()) ? this.timeline.items().length : null,
  );

  readonly achievements = computed(() =>
    evaluateAchievements({
      totalStudyMinutes: this.progress()?.totalStudyMinutes ?? 0,
      level: this.progress()?.level ?? 1,
      totalXp: this.progress()?.totalXp ?? 0,
      streak: this.progress()?.streak ?? 0,
      followersCount: this.counts.data()?.followers ?? 0,
      milestonesCount: this.timeline.items().filter(({ kind }) => kind === 'Milestone').length,
      activeDays: (this.heatmap.data()?.entries ?? []).filter(({ minutes }) => minutes > 0).length,
    }),
  );
  private readonly badgeSources = [this.heatmap, this.counts, this.timeline];
  /** Null until all that badges depend on is there, so that no number shows which then grows. */
  readonly earnedCount = computed(() => {
    const isReady =
      this.progressState() === 'ready' && this.badgeSources.every(source => isThere(source.phase()));
    return isReady ? this.achievements().filter(({ earned }) => earned).length : null;
  });
  readonly badgesFailed = computed(
    () => this.progressState() === 'error' || this.badgeSources.some(source => source.phase() === 'error'),
  );

  constructor() {
    this.progressService.load().subscribe();
    loading({ ask: () => this.profiles.getPresets() }); // without them pictures lack their ready-made looks
    loading({ ask: () => this.session.loadCurrentUser(), reloadOn: revalidation });
  }

  retryProgress() {
    this.progressService.load(true).subscribe();
  }

  retryBadges() {
    if (this.progressState() === 'error') this.retryProgress();
    for (const source of this.badgeSources) if (source.phase() === 'error') source.reload();
  }

  /** Asks for it once; a failure is tried again by `rhythm.reload`. */
  ensureRhythm() {
    this.wantsRhythm.set(true);
  }

  upsertMilestone(saved: TimelineItem) {
    if (this.timeline.phase() === 'error') return this.timeline.reload();
    this.timeline.change(items => {
      const isKnown = items.some(({ id }) => id === saved.id);
      return newestFirst(
        isKnown ? items.map(item => (item.id === saved.id ? saved : item)) : [saved, ...items],
      );
    });
  }

  removeMilestone(id: string) {
    this.timeline.change(items => items.filter(item => item.id !== id));
  }
}

const isThere = (phase: string) => phase === 'ready' || phase === 'empty';
