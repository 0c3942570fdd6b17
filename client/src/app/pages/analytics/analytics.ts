/*
 * Loads everything the analytics screen shows and keeps the chosen period in step with the charts
 * on display. The first load asks for statistics, progress, heatmap and charts together, and the
 * page has data once all have answered. A later change of period fetches the charts alone and puts
 * them into the data already there. The loaded charts carry their period, which lets the selection
 * fall back to it when a request fails.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { catchError, forkJoin, map, type Observable, of, Subject, switchMap } from 'rxjs';
import type {
  AnalyticsStats,
  HeatmapEntry,
  SubjectBreakdownEntry,
  WeeklyTrendEntry,
} from '#contract/analytics';
import type { GamificationProgress } from '#contract/gamification';
import { loading } from '#app/core/api/loading';
import { AnalyticsApi } from '#app/features/analytics/analytics-api';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { StudyChanges } from '#app/features/study/study-changes';
import { currentJalaliYear } from '#app/shared/persian/jalali';
import { UiButton } from '#app/shared/widgets/button/button';
import { CoachFigure } from '#app/shared/widgets/coach-figure/coach-figure';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { Headlines } from './headlines/headlines';
import { LevelCard } from './level-card/level-card';
import { DEFAULT_PERIOD, type Period, periods } from './periods';
import { SplitCard } from './split-card/split-card';
import { SubjectCard } from './subject-card/subject-card';
import { TrendCard } from './trend-card/trend-card';
import { YearHeatmap } from './year-heatmap/year-heatmap';

/**
 * The period travels with the figures it was asked for, so what is shown can be told apart from
 * what was just chosen.
 */
interface Charts {
  trend: WeeklyTrendEntry[];
  subjects: SubjectBreakdownEntry[];
  /** The one that they look back on. */
  period: Period;
}

interface Page {
  stats: AnalyticsStats;
  progress: GamificationProgress | null;
  heatmap: HeatmapEntry[];
  charts: Charts;
}

/** Where the student's hours went. */
@Component({
  selector: 'app-analytics',
  imports: [
    CoachFigure,
    EmptyState,
    Headlines,
    LevelCard,
    PageHeader,
    RouterLink,
    SectionState,
    SplitCard,
    SubjectCard,
    Tabs,
    TrendCard,
    UiButton,
    YearHeatmap,
  ],
  templateUrl: './analytics.html',
  styleUrl: './analytics.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Analytics {
  private readonly api = inject(AnalyticsApi);
  private readonly progressService = inject(GamificationProgressService);
  protected readonly jalaliYear = currentJalaliYear();
  protected readonly periodLabels = periods.map(({ label }) => label);

  /**
   * The request reads currentPeriod when it runs, so a reload keeps the student's choice. That
   * field is initialised further down, so the request must not run before the initialisers are
   * done.
   */
  protected readonly page = loading({
    ask: (): Observable<Page> =>
      forkJoin({
        stats: this.api.getOverallStats(),
        progress: this.progressService.getProgress(),
        heatmap: this.api.getJalaliHeatmap(this.jalaliYear),
        charts: this.askCharts(this.currentPeriod()),
      }),
    reloadOn: inject(StudyChanges).changes,
  });

  /** The chosen one. When its figures don't come, it is again the one whose figures are shown. */
  protected readonly currentPeriod = linkedSignal<Period | undefined, Period>({
    // Follows the loaded data, so a fresh load or a swap of charts sets the selection to the
    // period they belong to.
    source: () => this.page.data()?.charts.period,
    // While there is no data the earlier choice survives, and the very first value is the default.
    computation: (shown, previous) => shown ?? previous?.value ?? DEFAULT_PERIOD,
  });
  /**
   * Looks the period up by identity, so the signal must hold an object out of `periods` itself,
   * not a copy.
   */
  protected readonly activePeriod = computed(() => periods.indexOf(this.currentPeriod()));
  private readonly periodChanges = new Subject<Period>();

  constructor() {
    // switchMap drops an unfinished request when another period is chosen, so a slow old answer
    // can't replace a newer one. The error is caught inside it: caught further out, the first
    // failure would end the stream and later choices would do nothing.
    this.periodChanges
      .pipe(
        switchMap(period => this.askCharts(period).pipe(catchError(() => of(null)))),
        takeUntilDestroyed(),
      )
      .subscribe(charts => {
        // Replaces the charts and leaves the other figures as they are. After a failure the data
        // hasn't changed, so the linked signal won't recompute and has to be set back by hand.
        if (charts) this.page.change(data => ({ ...data, charts }));
        else this.currentPeriod.update(chosen => this.page.data()?.charts.period ?? chosen);
      });
  }

  protected setPeriod(index: number) {
    // The index must be a place in `periods`; the tab labels are made from the same list in the
    // same order.
    const period = periods[index]!;
    this.currentPeriod.set(period);
    // The choice is already stored at this point, so a full reload asks for the new period.
    if (this.page.data()) this.periodChanges.next(period);
    else this.page.reload();
  }

  /**
   * Both requests must succeed, or the result fails as a whole. The last period, for example, asks
   * for 52 weeks of trend and 365 days of subjects.
   */
  private askCharts(period: Period): Observable<Charts> {
    return forkJoin({
      trend: this.api.getWeeklyTrend(period.weeks),
      subjects: this.api.getSubjectBreakdown(period.days),
    }).pipe(map(charts => ({ ...charts, period })));
  }
}
