/*
 * Loads today's figures and the calendar of the current month in one request chain, and computes
 * from its result what the screen shows. Opening the tool and loading again take the same way.
 */
import { computed, inject } from '@angular/core';
import { catchError, map, of, switchMap } from 'rxjs';
import type { StudyCalendarMonth } from '#contract/study';
import { loading } from '#app/core/api/loading';
import { StudyService } from '#app/features/study/study-service';
import { toolError } from '../frame/tool-error';

const SHOWN_DAYS = 14;
const FALLBACK = 'آمار باز نشد.';

/** The latest days of the month, each with its share of the month's longest. */
export function chartDays(month: StudyCalendarMonth | null) {
  const days = month?.days ?? [];
  // At least 1, so a month without study gives shares of 0 and no division by zero. With a peak of
  // 200, 19 minutes are 0.095.
  const peak = Math.max(1, ...days.map(({ totalMinutes }) => totalMinutes));
  return days.slice(-SHOWN_DAYS).map(({ day, totalMinutes }) => {
    return { day, mins: totalMinutes, share: totalMinutes / peak, isToday: day === month!.todayDay };
  });
}

/** Today, this week and the latest days of study. */
export class Stats {
  private readonly study = inject(StudyService);
  private readonly figures = loading({ ask: () => this.ask() });
  readonly busy = this.figures.busy;
  readonly today = computed(() => this.figures.data()?.today);
  readonly chartDays = computed(() => chartDays(this.figures.data()?.month ?? null));
  readonly error = computed(() => {
    const failure = this.figures.failure();
    // An empty text from `toolError` would look like no error at all, hence the second fallback.
    return failure ? toolError(failure, FALLBACK) || FALLBACK : '';
  });

  open() {
    this.loadStats();
  }

  loadStats() {
    this.figures.reload();
  }

  /** The chart may be missing, the figures may not. */
  private ask() {
    return this.study.getTodayStats().pipe(
      switchMap(today => {
        const now = new Date();
        // `getMonth` counts from 0, so December is 11 + 1. The `catchError` sits on this inner
        // request: a failed calendar becomes null, while failed figures still fail the whole.
        return this.study.getCalendarData(now.getFullYear(), now.getMonth() + 1).pipe(
          catchError(() => of(null)),
          map(month => ({ today, month })),
        );
      }),
    );
  }
}
