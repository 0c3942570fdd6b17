import { computed, inject, Injectable, signal } from '@angular/core';
import { Subscription } from 'rxjs';
import { ActivitySource } from '#contract/rules/activity';
import { tehranDayKey, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { Activity, StudySession } from '#contract/study';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';
import { StudyService } from '#app/features/study/study-service';

export type ManualDay = 'today' | 'yesterday';

const LOAD_FALLBACK = 'ثبت‌های این روز باز نشد.';

/** What was logged on the chosen day. */
@Injectable()
export class DayLog {
  private readonly study = inject(StudyService);
  private readonly _day = signal<ManualDay>('today');
  private readonly activities = signal<Activity[]>([]);
  private readonly sessions = signal<StudySession[]>([]);
  private readonly _isLoading = signal(false);
  private readonly _error = signal('');
  readonly day = this._day.asReadonly();
  readonly isLoading = this._isLoading.asReadonly();
  readonly error = this._error.asReadonly();
  private requests = new Subscription();
  /** An answer on its way may still have them. */
  private readonly removed = new Set<string>();

  /** By hand, in the order of the day. */
  readonly entries = computed(() =>
    this.activities()
      .filter(({ source }) => source !== ActivitySource.Timer)
      .sort((a, b) => startOf(a) - startOf(b)),
  );
  readonly manualMinutes = computed(() => sumMinutes(this.entries()));
  readonly timedMinutes = computed(() => {
    const timed = this.activities().filter(({ source }) => source === ActivitySource.Timer);
    const sessions = this.sessions().map(({ durationSeconds }) => Math.round(durationSeconds / 60));
    return sessions.reduce((sum, minutes) => sum + minutes, sumMinutes(timed));
  });

  chooseDay(day: ManualDay) {
    this._day.set(day);
    this.activities.set([]);
    this.sessions.set([]);
    this.loadManualList();
  }

  /** Replies of an earlier call, perhaps for the other day, are dropped. */
  loadManualList() {
    const date = tehranDayKeyPlus(new Date(), this.day() === 'today' ? 0 : -1);
    this.requests.unsubscribe();
    this._isLoading.set(true);
    this._error.set('');
    const show = (activities: Activity[], error = '') => {
      this.activities.set(activities.filter(({ id }) => !this.removed.has(id)));
      this._error.set(error);
      this._isLoading.set(false);
    };
    this.requests = this.study.getDayActivities(date).subscribe({
      next: activities => show(activities),
      error: (failure: unknown) =>
        show([], isUnauthorized(failure) ? '' : errorMessage(failure, LOAD_FALLBACK)),
    });
    const sessions = this.study.getSessions(1, 50).subscribe({
      next: ({ items }) =>
        this.sessions.set(items.filter(({ startedAt }) => tehranDayKey(new Date(startedAt)) === date)),
      error: () => this.sessions.set([]),
    });
    this.requests.add(sessions);
  }

  /** Without asking the server again. */
  removeActivity(id: string) {
    this.removed.add(id);
    this.activities.update(activities => activities.filter(activity => activity.id !== id));
  }
}

/** Without a start they come last. */
const startOf = ({ startedAt }: Activity) => (startedAt ? Date.parse(startedAt) : Number.MAX_VALUE);

const sumMinutes = (activities: Activity[]) =>
  activities.reduce((sum, { durationMinutes }) => sum + durationMinutes, 0);
