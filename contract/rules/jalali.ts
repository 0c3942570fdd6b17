import { twoDigits } from './digits';
import type { DayRange } from './tehran-day';

/** The Solar Hijri calendar, on the days of this device's time zone. */
export interface JalaliDate {
  jy: number;
  jm: number;
  jd: number;
}

const DAYS_BEFORE_MONTH = [0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334];
const { floor } = Math;

export function toJalali(date: Date): JalaliDate {
  const [gy, gm, gd] = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  const modern = gy > 1600;
  const y = gy - (modern ? 1600 : 621);
  const y2 = gm > 2 ? y + 1 : y;
  let jy = modern ? 979 : 0;
  let days =
    365 * y +
    floor((y2 + 3) / 4) -
    floor((y2 + 99) / 100) +
    floor((y2 + 399) / 400) -
    80 +
    gd +
    DAYS_BEFORE_MONTH[gm - 1]!;

  jy += 33 * floor(days / 12053); // 33 years hold 8 leap years
  days %= 12053;
  jy += 4 * floor(days / 1461);
  days %= 1461;
  if (days > 365) {
    jy += floor((days - 1) / 365);
    days = (days - 1) % 365;
  }
  if (days < 186) return { jy, jm: 1 + floor(days / 31), jd: 1 + (days % 31) };
  return { jy, jm: 7 + floor((days - 186) / 30), jd: 1 + ((days - 186) % 30) };
}

/** Midnight, on this device, of the given day. */
export function jalaliToDate(jy: number, jm: number, jd: number): Date {
  const y = jy - 979;
  const months = jm - 1;
  const days = 365 * y + 8 * floor(y / 33) + floor(((y % 33) + 3) / 4) + 30 * months + Math.min(months, 6);
  // 1 Farvardin 979 is day 80 of 1600; the platform carries the rest over into months and years.
  return new Date(1600, 0, days + jd + 79);
}

export function jalaliMonthLength(jy: number, jm: number): number {
  if (jm <= 6) return 31;
  if (jm <= 11) return 30;
  const last = jalaliToDate(jy, 12, 29);
  last.setDate(last.getDate() + 1);
  return toJalali(last).jm === 12 ? 30 : 29;
}

export function currentJalaliYear(): number {
  return toJalali(new Date()).jy;
}

/** Of a day written as yyyy-mm-dd. */
export function jalaliOfDayKey(day: string): JalaliDate {
  return toJalali(new Date(`${day}T12:00`));
}

/** The first and the last day of a month, as yyyy-mm-dd. */
export function jalaliMonthRange({ jy, jm }: Pick<JalaliDate, 'jy' | 'jm'>): DayRange {
  return {
    from: isoDayKey(jalaliToDate(jy, jm, 1)),
    to: isoDayKey(jalaliToDate(jy, jm, jalaliMonthLength(jy, jm))),
  };
}

/** The first and the last day of a year, as yyyy-mm-dd. */
export function jalaliYearRange(jy: number): DayRange {
  return {
    from: isoDayKey(jalaliToDate(jy, 1, 1)),
    to: isoDayKey(jalaliToDate(jy, 12, jalaliMonthLength(jy, 12))),
  };
}

/** The day on this device as yyyy-mm-dd, in Latin digits. Study is counted by Tehran days instead. */
export function isoDayKey(date: Date): string {
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
