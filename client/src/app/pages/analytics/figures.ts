/*
 * Turns raw minutes, hours, streaks and XP into the short texts of the analytics cards. The
 * functions are pure and keep no state, so components can call them inside computed signals.
 */
import type { AnalyticsStats } from '#contract/analytics';
import { toPersianDigits } from '#contract/rules/digits';
import { formatXp } from '#app/shared/persian/numbers';

/** As `1,234.5`: most figures of this screen have Latin digits. */
export function decimal(value: number, most: number, least = 0): string {
  // `least` must not exceed `most`, or toLocaleString throws a RangeError. With 1 and 1 the value
  // 3 becomes `3.0`; with 3 and 0 it stays `3`.
  return value.toLocaleString('en-US', { minimumFractionDigits: least, maximumFractionDigits: most });
}

export const todayDisplay = (minutes: number) =>
  minutes < 60 ? `${minutes}م` : `${(minutes / 60).toFixed(1)}h`;

/**
 * Rounds down to full hours, unlike todayDisplay: 150 minutes are `2h` here and `2.5h` there.
 */
export const totalStudyHours = (minutes: number) =>
  minutes < 60 ? `${minutes}م` : `${Math.floor(minutes / 60)}h`;

export function streakMessage(days: number): { text: string; icon?: string } {
  // The highest limit is tested first, since 7 days would also pass the lower ones. Two days reach
  // the third line; zero gets a text without an icon.
  if (days >= 7) return { text: 'خارق‌العاده!', icon: 'trophy' };
  if (days >= 3) return { text: 'عالیه!', icon: 'streak' };
  if (days >= 1) return { text: 'ادامه بده', icon: 'strength' };
  return { text: 'شروع کن!' };
}

export function splitRows(stats: AnalyticsStats): { label: string; system: string; manual: string }[] {
  const row = (label: string, system: number | string, manual: number | string, units: string | string[]) => {
    // A single unit serves both columns through the default; a pair gives each column its own, as
    // with sessions and entries.
    const [one, other = one] = [units].flat();
    return {
      label,
      system: `${toPersianDigits(system)} ${one}`,
      manual: `${toPersianDigits(manual)} ${other}`,
    };
  };
  return [
    row('ساعت مطالعه', stats.systemHours.toFixed(1), stats.manualHours.toFixed(1), 'ساعت'),
    row('امروز', stats.systemTodayMinutes, stats.manualTodayMinutes, 'دقیقه'),
    row('استریک', stats.systemStreak, stats.manualStreak, 'روز'),
    row('تعداد', stats.totalSessions, stats.manualEntries, ['جلسه', 'ثبت']),
    { label: 'XP', system: formatXp(stats.systemXp), manual: formatXp(stats.manualXp) },
  ];
}
