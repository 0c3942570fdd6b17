/*
 * Turns the study figures and the timer's state into one flat record of whole numbers for the
 * home-screen widget, and tells whether two such records show the same. Building one rounds and
 * limits the figures and takes the day key and both update instants from a single rounded `now`.
 * The week is added up beforehand from heatmap entries, in a form that fits the figures.
 */
import type { HeatmapEntry } from '#contract/analytics';
import { isoDayKey } from '#app/shared/persian/dates';
import { atMost, wholeOr } from './whole-numbers';
import { buildWidgetTimer, isSameTimer, type WidgetTimer, type WidgetTimerState } from './widget-timer';

const DAY_MINUTES = 1440;
const LONGEST_STREAK = 36_500;
const USUAL_GOAL = 180;

/** All that the home-screen widget shows, in whole numbers. Its days are those of the phone's own clock. */
export interface WidgetPayload extends WidgetTimer {
  version: 2;
  streak: number;
  todayMinutes: number;
  goalMinutes: number;
  /** As yyyymmdd. */
  dayKey: number;
  hasActivity: 0 | 1;
  /** Whether today's totals and the progress are both fresh. */
  complete: 0 | 1;
  /** Minutes of the last seven days, today last; empty while they are unknown. */
  week: number[];
  updatedAt: number;
}

export interface WidgetFigures {
  streak: number;
  todayMinutes: number;
  goalMinutes: number;
  hasActivity: boolean;
  complete: boolean;
  week: readonly number[] | null;
}

export function buildWidgetPayload(
  figures: WidgetFigures,
  timer: WidgetTimerState,
  now: number,
): WidgetPayload {
  const updatedAt = Math.floor(now);
  const { streak, todayMinutes, goalMinutes, hasActivity, complete, week } = figures;
  // A goal below 1 or NaN fails the comparison and becomes 180; Infinity passes it but gets 180
  // from wholeOr, and 2000 is cut to 1440. A week that isn't exactly seven days long is dropped
  // whole, never padded.
  return {
    version: 2,
    streak: atMost(LONGEST_STREAK, wholeOr(0, streak)),
    todayMinutes: minutesOfDay(todayMinutes),
    goalMinutes: goalMinutes >= 1 ? atMost(DAY_MINUTES, wholeOr(USUAL_GOAL, goalMinutes)) : USUAL_GOAL,
    dayKey: dayNumber(new Date(updatedAt)),
    hasActivity: hasActivity ? 1 : 0,
    complete: complete ? 1 : 0,
    week: week?.length === 7 ? week.map(minutesOfDay) : [],
    ...buildWidgetTimer(timer, updatedAt),
    updatedAt,
  };
}

/**
 * Leaves out updatedAt and timerUpdatedAt, which change with the clock even if nothing else does.
 * Timer instants may differ by less than 1.5 seconds.
 */
export function isSamePayload(before: WidgetPayload | undefined, after: WidgetPayload): boolean {
  const shown = ({
    version,
    streak,
    todayMinutes,
    goalMinutes,
    dayKey,
    hasActivity,
    complete,
    week,
  }: WidgetPayload) =>
    [version, streak, todayMinutes, goalMinutes, dayKey, hasActivity, complete, ...week].join();
  return before !== undefined && shown(before) === shown(after) && isSameTimer(before, after);
}

/** The minutes of the seven days up to `today`. */
export function weekFrom(entries: readonly HeatmapEntry[], today: Date): number[] {
  const totals = new Map<string, number>();
  for (const { date, minutes } of entries) {
    // Cuts a time off the date, so that '2026-02-28T00:00:00' counts towards '2026-02-28'.
    const day = date.slice(0, 10);
    totals.set(day, (totals.get(day) ?? 0) + Math.max(0, minutes));
  }
  return [6, 5, 4, 3, 2, 1, 0].map(days => totals.get(isoDayKey(daysBefore(today, days))) ?? 0);
}

export function daysBefore(date: Date, days: number): Date {
  // A day of zero or less rolls back into the month before: 1 March less 6 days gives 23 February.
  // Calendar days, unlike steps of 24 hours, stay right when the clocks change.
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() - days);
}

export function dayNumber(date: Date): number {
  // 1 March 2026 gives 20260000 + 300 + 1 = 20260301.
  return date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate();
}

const minutesOfDay = (minutes: number) => atMost(DAY_MINUTES, wholeOr(0, minutes));
