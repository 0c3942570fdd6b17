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
