import { map, type Observable } from 'rxjs';
import type { HeatmapEntry } from '#contract/analytics';
import { isoDayKey } from '#app/shared/persian/dates';

/** The minutes of study on each of the last days, the oldest first and today last. */
export function lastDaysMinutes(entries: readonly HeatmapEntry[], today: Date, days = 7): number[] {
  const sums = new Map<string, number>();
  for (const { date, minutes } of entries) {
    const key = date.slice(0, 10);
    sums.set(key, (sums.get(key) ?? 0) + Math.max(0, minutes));
  }
  return Array.from({ length: days }, (_, i) => {
    const day = new Date(today.getFullYear(), today.getMonth(), today.getDate() - (days - 1 - i));
    return sums.get(isoDayKey(day)) ?? 0;
  });
}

const WEEK = 7;

/** The same for the week that ends today, whichever year is looked at elsewhere. `ask` takes its first and last day. */
export function loadLastWeek(
  ask: (from: string, to: string) => Observable<HeatmapEntry[]>,
): Observable<number[]> {
  const today = new Date();
  const first = new Date(today.getFullYear(), today.getMonth(), today.getDate() - (WEEK - 1));
  return ask(isoDayKey(first), isoDayKey(today)).pipe(map(entries => lastDaysMinutes(entries, today, WEEK)));
}
