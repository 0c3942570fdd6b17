import type { HeatmapEntry } from '#contract/analytics';
import { isoDayKey, jalaliMonthNames } from '#app/shared/persian/dates';
import { monthDays } from '#app/shared/persian/month-days';

export interface StudyDay {
  date: Date;
  /** yyyy-mm-dd */
  key: string;
  minutes: number;
  /** Of the app's timers. */
  system: number;
  /** Entered by hand. */
  manual: number;
  /** From 0 to 4. */
  level: number;
  isFuture: boolean;
}

export interface StudyMonth {
  /** From 1. */
  month: number;
  label: string;
  /** The days of its first week that belong to the month before. */
  leadIn: number;
  days: StudyDay[];
}

/** So much study in a day is much, however little there was in the year. */
const MUCH = 120;

export function studyMonths(
  year: number,
  entries: readonly HeatmapEntry[],
  today = new Date(),
): StudyMonth[] {
  const byDay = sumsByDay(entries);
  const most = Math.max(MUCH, ...[...byDay.values()].map(({ minutes }) => minutes));
  const todayKey = isoDayKey(today);
  return jalaliMonthNames.map((label, index) => {
    const { leadIn, days } = monthDays(year, index + 1);
    return {
      month: index + 1,
      label,
      leadIn,
      days: days.map(date => {
        const key = isoDayKey(date);
        const sums = byDay.get(key) ?? { minutes: 0, system: 0, manual: 0 };
        return { date, key, ...sums, level: levelOf(sums.minutes / most), isFuture: key > todayKey };
      }),
    };
  });
}

function sumsByDay(entries: readonly HeatmapEntry[]) {
  const sums = new Map<string, Pick<StudyDay, 'minutes' | 'system' | 'manual'>>();
  for (const { date, minutes, systemMinutes = 0, manualMinutes = 0 } of entries) {
    const key = date.slice(0, 10);
    const day = sums.get(key) ?? { minutes: 0, system: 0, manual: 0 };
    sums.set(key, {
      minutes: day.minutes + minutes,
      system: day.system + systemMinutes,
      manual: day.manual + manualMinutes,
    });
  }
  return sums;
}

const levelOf = (share: number) => (share > 0 ? Math.min(4, Math.ceil(share * 4)) : 0);

/** How much of a day's cell, in per cent, the study by timer takes. What is not told apart counts as such. */
export function systemShare({ system, manual }: StudyDay): number {
  if (manual <= 0) return 100;
  return system <= 0 ? 0 : Math.round((system / (system + manual)) * 100);
}

export interface YearFigures {
  activeDays: number;
  totalMinutes: number;
  longestStreak: number;
  /** Until today, or until the end of a year that is over. */
  currentStreak: number;
  busiest: StudyDay | null;
}

export function figuresOf(days: readonly StudyDay[]): YearFigures {
  let [run, longestStreak, currentStreak] = [0, 0, 0];
  let busiest: StudyDay | null = null;
  for (const day of days) {
    run = day.minutes > 0 ? run + 1 : 0;
    longestStreak = Math.max(longestStreak, run);
    if (!day.isFuture) currentStreak = run;
    if (day.minutes > (busiest?.minutes ?? 0)) busiest = day;
  }
  return {
    activeDays: days.filter(({ minutes }) => minutes > 0).length,
    totalMinutes: days.reduce((sum, { minutes }) => sum + minutes, 0),
    longestStreak,
    currentStreak,
    busiest,
  };
}
