import { clockText } from '#contract/rules/digits';
import { jalaliMonthNames, weekdayNames } from '#app/shared/persian/dates';
import { jalaliMonthLength, jalaliToDate, toJalali } from '#app/shared/persian/jalali';
import { weekdayOf } from '#app/shared/persian/month-days';

export type CalendarView = 'day' | 'week' | 'month' | 'year';

/** All days are those of this device. They are stepped by the calendar, as one may last 23 or 25 hours. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(date.getDate() + days);
  return moved;
}

export const startOfDay = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());
export const endOfDay = (date: Date) => new Date(startOfDay(addDays(date, 1)).getTime() - 1);

export const weekStart = (date: Date) => startOfDay(addDays(date, -weekdayOf(date)));

/** As 09:05, in Latin digits. */
export const timeText = (date: Date): string => clockText(date.getHours(), date.getMinutes());

/** What a view shows around a date, both ends included. */
export function rangeOf(date: Date, view: CalendarView): { from: Date; to: Date } {
  const { jy, jm } = toJalali(date);
  if (view === 'day') return { from: startOfDay(date), to: endOfDay(date) };
  if (view === 'week') return { from: weekStart(date), to: endOfDay(addDays(weekStart(date), 6)) };
  const [first, last] = view === 'month' ? [jm, jm] : [1, 12];
  return {
    from: jalaliToDate(jy, first, 1),
    to: endOfDay(jalaliToDate(jy, last, jalaliMonthLength(jy, last))),
  };
}

/** The date to go to, one view on or back. */
export function stepDate(date: Date, view: CalendarView, by: 1 | -1): Date {
  const { jy, jm } = toJalali(date);
  if (view === 'day') return addDays(date, by);
  if (view === 'week') return addDays(date, 7 * by);
  if (view === 'year') return jalaliToDate(jy + by, 1, 1);
  const month = jy * 12 + jm - 1 + by;
  return jalaliToDate(Math.floor(month / 12), (month % 12) + 1, 1);
}

/** In Latin digits, as all numbers of the calendar but the hours. */
export function headerLabel(date: Date, view: CalendarView): string {
  const { jy, jm, jd } = toJalali(date);
  const monthName = jalaliMonthNames[jm - 1];
  if (view === 'day') return `${weekdayNames[weekdayOf(date)]}، ${jd} ${monthName} ${jy}`;
  if (view === 'month') return `${monthName} ${jy}`;
  if (view === 'year') return `سال ${jy}`;
  const start = weekStart(date);
  const [first, last] = [toJalali(start), toJalali(addDays(start, 6))];
  const end = `${last.jd} ${jalaliMonthNames[last.jm - 1]} ${last.jy}`;
  return first.jm === last.jm
    ? `${first.jd} - ${end}`
    : `${first.jd} ${jalaliMonthNames[first.jm - 1]} — ${end}`;
}
