import { isoDayKey, type JalaliDate, jalaliMonthLength, jalaliToDate } from './jalali';

/** From Saturday, which is 0. */
export const weekdayOf = (date: Date) => (date.getDay() + 1) % 7;

/** The days of a month, and how many of its first week belong to the month before. */
export function monthDays(jy: number, jm: number): { leadIn: number; days: Date[] } {
  const days = Array.from({ length: jalaliMonthLength(jy, jm) }, (_, i) => jalaliToDate(jy, jm, i + 1));
  return { leadIn: weekdayOf(days[0]!), days };
}

/** That day of a month, or the last one of a shorter month. Month 0 is the last of the year before, and so on. */
export function dayInMonth(jy: number, jm: number, jd: number): JalaliDate {
  const months = jy * 12 + jm - 1;
  const [year, month] = [Math.floor(months / 12), (months % 12) + 1];
  return { jy: year, jm: month, jd: Math.min(jd, jalaliMonthLength(year, month)) };
}

/**
 * The day that a text names, at midnight on this device: yyyy-mm-dd is that day in every time zone. Null for what
 * is no date.
 */
export function readDay(text: string): Date | null {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) ?? [];
  const date = year ? new Date(Number(year), Number(month) - 1, Number(day)) : new Date(text);
  if (Number.isNaN(date.getTime()) || (year && isoDayKey(date) !== text)) return null;
  return new Date(date.getFullYear(), date.getMonth(), date.getDate());
}
