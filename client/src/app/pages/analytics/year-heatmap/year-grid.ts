import type { HeatmapEntry } from '#contract/analytics';
import { jalaliMonthShortNames } from '#app/shared/persian/dates';
import { isoDayKey, jalaliMonthLength, jalaliToDate } from '#app/shared/persian/jalali';

export interface HeatmapCell {
  /** As yyyy-mm-dd. */
  date: string;
  minutes: number;
  /** From 0 to 4; -1 for a day of the year before. */
  level: number;
}

/** From the Saturday on or before the year's first day to its last day. */
export function heatmapCells(year: number, entries: readonly HeatmapEntry[]): HeatmapCell[] {
  const minutesOf = new Map(entries.map(({ date, minutes }) => [date, minutes]));
  const first = jalaliToDate(year, 1, 1);
  const leadIn = daysBefore(first);
  const length = daysUntilMonth(year, 12) + jalaliMonthLength(year, 12);
  return Array.from({ length: leadIn + length }, (_, i) => {
    const date = isoDayKey(new Date(first.getFullYear(), first.getMonth(), first.getDate() + i - leadIn));
    const minutes = minutesOf.get(date) ?? 0;
    return { date, minutes, level: i < leadIn ? -1 : levelOf(minutes) };
  });
}

/** The column, from 1, of the week in which each month begins. */
export function buildMonthLabels(year: number): { label: string; col: number }[] {
  const leadIn = daysBefore(jalaliToDate(year, 1, 1));
  return jalaliMonthShortNames.map((label, i) => {
    return { label, col: Math.floor((leadIn + daysUntilMonth(year, i + 1)) / 7) + 1 };
  });
}

/** The days of its week that lie before a day. */
const daysBefore = (day: Date) => (day.getDay() + 1) % 7;

function daysUntilMonth(year: number, month: number): number {
  return Array.from({ length: month - 1 }, (_, i) => jalaliMonthLength(year, i + 1)).reduce(
    (sum, days) => sum + days,
    0,
  );
}

function levelOf(minutes: number): number {
  if (minutes === 0) return 0;
  return 1 + [30, 60, 120].filter(limit => minutes >= limit).length;
}
