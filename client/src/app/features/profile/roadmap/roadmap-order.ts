/*
 * Sorts timeline items by day and parts them by Jalali year, in that order.
 */
import type { TimelineItem } from '#contract/profile';
import { toJalali } from '#app/shared/persian/jalali';
import { readDay } from '#app/shared/persian/month-days';

/** What happened on one day keeps its order. */
export function newestFirst(items: readonly TimelineItem[]): TimelineItem[] {
  // Sorts a copy, as `sort` would change the caller's array.
  return [...items].sort((a, b) => Date.parse(b.occurredOn) - Date.parse(a.occurredOn));
}

/** Cut where the Jalali year changes. */
export function byYear(items: readonly TimelineItem[]): { year: number; items: TimelineItem[] }[] {
  const groups: { year: number; items: TimelineItem[] }[] = [];
  for (const item of items) {
    const year = toJalali(dayOf(item)).jy;
    // Only the last group is looked at, so unsorted items would make a year appear twice.
    const last = groups.at(-1);
    if (last?.year === year) last.items.push(item);
    else groups.push({ year, items: [item] });
  }
  return groups;
}

/**
 * An unreadable day becomes an invalid date instead of null.
 */
export const dayOf = ({ occurredOn }: TimelineItem) => readDay(occurredOn) ?? new Date(NaN);
