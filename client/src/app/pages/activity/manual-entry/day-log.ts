import { computed, inject, Injectable, signal } from '@angular/core';
import { map } from 'rxjs';
import { ActivitySource } from '#contract/rules/activity';
import { tehranDayKey, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { Activity } from '#contract/study';
import { loading } from '#app/core/api/loading';
import { StudyService } from '#app/features/study/study-service';

export type ManualDay = 'today' | 'yesterday';

const dateOf = (day: ManualDay) => tehranDayKeyPlus(new Date(), day === 'today' ? 0 : -1);

/** Undefined for a day whose entries can no longer be shown. */
export const manualDayOf = (date: string) =>
  (['today', 'yesterday'] as const).find(day => dateOf(day) === date);

/** What was logged on the chosen day. */
@Injectable()
export class DayLog {
  private readonly study = inject(StudyService);
  private readonly _day = signal<ManualDay>('today');
  readonly day = this._day.asReadonly();
  /** The chosen day as it was called when it was asked for, as yyyy-mm-dd. */
  private readonly date = signal<string | undefined>(undefined);

  private readonly activities = loading({
    question: this.date,
    ask: date => this.study.getDayActivities(date),
    fallback: 'ثبت‌های این روز باز نشد.',
  });
  private readonly sessions = loading({
    question: this.date,
    ask: date =>
      this.study
        .getSessions(1, 50)
        .pipe(
          map(({ items }) => items.filter(({ startedAt }) => tehranDayKey(new Date(startedAt)) === date)),
        ),
  });
  readonly isLoading = this.activities.busy;
  readonly error = this.activities.error;

  /** By hand, in the order of the day. */
  readonly entries = computed(() =>
    (this.activities.data() ?? [])
      .filter(({ source }) => source !== ActivitySource.Timer)
      .sort((a, b) => startOf(a) - startOf(b)),
  );
  /** Undefined until the day is known, likewise below. */
  readonly manualMinutes = computed(() => this.activities.data() && sumMinutes(this.entries()));
  readonly timedMinutes = computed(() => {
    const timed = this.activities.data()?.filter(({ source }) => source === ActivitySource.Timer);
    const sessions = this.sessions.data()?.map(({ durationSeconds }) => Math.round(durationSeconds / 60));
    if (!timed || !sessions) return undefined;
    return sessions.reduce((sum, minutes) => sum + minutes, sumMinutes(timed));
  });

  chooseDay(day: ManualDay) {
    this._day.set(day);
    this.loadManualList();
  }

  loadManualList() {
    const date = dateOf(this.day());
    if (date !== this.date()) return this.date.set(date);
    this.activities.reload();
    this.sessions.reload();
  }

  /** Without asking the server again. */
  removeActivity(id: string) {
    this.activities.change(activities => activities.filter(activity => activity.id !== id));
  }
}

/** Without a start they come last. */
const startOf = ({ startedAt }: Activity) => (startedAt ? Date.parse(startedAt) : Number.MAX_VALUE);

const sumMinutes = (activities: Activity[]) =>
  activities.reduce((sum, { durationMinutes }) => sum + durationMinutes, 0);
