/*
 * Turns the weekly trend into bars ready to draw, in the order given, with heights relative to the
 * longest week.
 */
import type { WeeklyTrendEntry } from '#contract/analytics';

export interface WeeklyBar {
  label: string;
  minutes: number;
  sessions: number;
  systemMinutes: number;
  manualMinutes: number;
  /** In per cent of the bar. */
  systemShare: number;
  manualShare: number;
  /** In per cent of the chart's height. */
  pct: number;
  isLatest: boolean;
  /** What is read out. */
  words: string;
}

export function weeklyBars(trend: readonly WeeklyTrendEntry[]): WeeklyBar[] {
  // The floor of 1 avoids 0 / 0 when all weeks are empty. The longest week reaches 90 per cent:
  // with a peak of 60, 30 minutes give 45.
  const peak = Math.max(1, ...trend.map(({ minutes }) => minutes));
  return trend.map(({ weekLabel, minutes, sessions, systemMinutes = 0, manualMinutes = 0 }, i) => {
    // Shares are taken from this sum, not from `minutes`. When it is 0, the whole bar counts as
    // system time.
    const total = systemMinutes + manualMinutes;
    return {
      label: weekLabel?.replace('هفته ', 'هـ') ?? String(i + 1),
      minutes,
      sessions,
      systemMinutes,
      manualMinutes,
      systemShare: total ? (systemMinutes / total) * 100 : 100,
      manualShare: total ? (manualMinutes / total) * 100 : 0,
      pct: (minutes / peak) * 90,
      isLatest: i === trend.length - 1,
      words: [`${minutes} دقیقه`, `${sessions} جلسه`, manualMinutes > 0 && `${manualMinutes} دقیقه دستی`]
        .filter(Boolean)
        .join('، '),
    };
  });
}
