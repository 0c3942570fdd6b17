import { computed, signal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import type { HeatmapEntry } from '#contract/analytics';
import { loading, type LoadingOptions } from '#app/core/api/loading';
import { currentJalaliYear } from '#app/shared/persian/jalali';

interface Options<Question> extends Omit<LoadingOptions<Question, never>, 'ask' | 'isEmpty'> {
  ask: (year: number, question: Question) => Observable<HeatmapEntry[]>;
}

/**
 * The days of one Jalali year with that year. Those of the last one stay until the year that was chosen has come, and
 * also when it doesn't.
 */
export function studyYear<Question = true>({ ask, ...options }: Options<Question>) {
  const asked = signal(currentJalaliYear());
  const days = loading({
    ...options,
    ask: (question: Question) => {
      const year = asked();
      return ask(year, question).pipe(map(entries => ({ year, entries })));
    },
    isEmpty: () => false,
  });
  return {
    ...days,
    /** The one that the student chose last, unless it could not be loaded. */
    chosen: computed(() => (days.busy() ? asked() : (days.data()?.year ?? asked()))),
    show: (year: number) => {
      asked.set(year);
      days.reload();
    },
  };
}
