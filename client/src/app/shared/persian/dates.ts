/*
 * Writes dates as Persian text: by the Jalali calendar, or by their distance from now or from a
 * given day. The exported formatters pass through `write`, which reads the value, gives an empty
 * text for what is no date and turns the digits Persian at the end. The inner functions can thus
 * build their texts with plain numbers.
 */
import { toPersianDigits } from '#contract/rules/digits';
import { DAY_MS } from '#contract/rules/tehran-day';
import { toJalali } from './jalali';

export { isoDayKey } from './jalali';

export const jalaliMonthNames = [
  'فروردین',
  'اردیبهشت',
  'خرداد',
  'تیر',
  'مرداد',
  'شهریور',
  'مهر',
  'آبان',
  'آذر',
  'دی',
  'بهمن',
  'اسفند',
];
export const jalaliMonthShortNames = [
  'فرو',
  'ارد',
  'خرد',
  'تیر',
  'مرد',
  'شهر',
  'مهر',
  'آبا',
  'آذر',
  'دی',
  'بهم',
  'اسف',
];
/** Weeks begin on Saturday. */
export const weekdayLetters = ['ش', 'ی', 'د', 'س', 'چ', 'پ', 'ج'];
/**
 * In the order of the letters above. `getDay` counts from Sunday, so (day + 1) % 7 gives the
 * index: Wednesday is 3 and becomes 4.
 */
export const weekdayNames = ['شنبه', 'یکشنبه', 'دوشنبه', 'سه‌شنبه', 'چهارشنبه', 'پنج‌شنبه', 'جمعه'];

/** ۱ فروردین ۱۴۰۳ */
export function formatJalaliDate(value: Date | string): string {
  return write(value, date => {
    const { jy, jm, jd } = toJalali(date);
    return `${jd} ${jalaliMonthNames[jm - 1]} ${jy}`;
  });
}

/** فروردین ۱۴۰۳ */
export function formatJalaliMonth(value: Date | string): string {
  return write(value, date => {
    const { jy, jm } = toJalali(date);
    return `${jalaliMonthNames[jm - 1]} ${jy}`;
  });
}

/** ۱۴۰۳/۱/۱ */
export function formatShortDate(value: Date | string): string {
  // The locale fa-IR brings the Persian calendar with it, so no conversion is needed here.
  return write(value, date => date.toLocaleDateString('fa-IR'));
}

/** چهارشنبه، ۱ فروردین ۱۴۰۳ */
export function formatJalaliWeekdayDate(value: Date | string): string {
  return write(value, date => `${weekdayNames[(date.getDay() + 1) % 7]}، ${formatJalaliDate(date)}`);
}

/** In whole days: دیروز، ۳ روز پیش، ۲ ماه دیگر */
export function relativeDayText(value: Date | string): string {
  return write(value, date => {
    const difference = Date.now() - date.getTime();
    // Rounds towards zero on both sides of now: 47 hours ahead is 1 day, where the floor of the
    // negative number would give 2.
    return daysAgoText(Math.sign(difference) * Math.floor(Math.abs(difference) / DAY_MS));
  });
}

/** The same by the calendar: tomorrow is tomorrow, also when it begins in an hour. */
export function relativeCalendarDayText(day: Date, today = new Date()): string {
  // Takes the local calendar day but counts in UTC, where each day is equally long. A change of
  // the clocks would otherwise leave a fraction of a day.
  const midnight = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return write(day, date => daysAgoText((midnight(today) - midnight(date)) / DAY_MS));
}

/**
 * Positive for the past, negative for the future. Months count as 30 days and years as 365,
 * rounded down: 45 days are 1 month, 800 days are 2 years.
 */
function daysAgoText(daysAgo: number): string {
  const days = Math.abs(daysAgo);
  if (days === 0) return 'امروز';
  if (days === 1) return daysAgo < 0 ? 'فردا' : 'دیروز';
  const amount =
    days < 30 ? `${days} روز` : days < 365 ? `${Math.floor(days / 30)} ماه` : `${Math.floor(days / 365)} سال`;
  return `${amount} ${daysAgo < 0 ? 'دیگر' : 'پیش'}`;
}

/** To the minute, for what has just happened; the date for what is older than a week. */
export function relativeTimeText(value: Date | string): string {
  return write(value, date => {
    const seconds = Math.floor((Date.now() - date.getTime()) / 1000);
    const minutes = Math.floor(seconds / 60);
    const hours = Math.floor(minutes / 60);
    const days = Math.floor(hours / 24);
    // The future gets its date too, since the texts below speak only of the past.
    if (seconds < 0 || days >= 7) return formatJalaliDate(date);
    if (days > 1) return `${days} روز پیش`;
    if (days === 1) return 'دیروز';
    if (hours > 0) return `${hours} ساعت پیش`;
    return minutes > 0 ? `${minutes} دقیقه پیش` : 'همین الان';
  });
}

function write(value: Date | string, text: (date: Date) => string): string {
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? '' : toPersianDigits(text(date));
}
