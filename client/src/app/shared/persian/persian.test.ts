/*
 * Checks the Persian formatters and the Jalali conversion under a fixed system time, as the
 * relative texts depend on now. The conversion is compared with the platform's own Persian
 * calendar and must also lead back to the same day.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { formatJalaliDate, formatJalaliWeekdayDate, relativeDayText, relativeTimeText } from './dates';
import { formatMinutesText, minutesValueUnit } from './durations';
import { jalaliMonthLength, jalaliToDate, toJalali } from './jalali';
import { formatCount, formatSignedNumber, formatXp } from './numbers';

/**
 * Months count from 0, so this is noon on 26 December, which is 5 Dey 1405.
 */
const NOW = new Date(2026, 11, 26, 12);
beforeEach(() => void vi.setSystemTime(NOW));
afterEach(() => void vi.useRealTimers());

test('converts dates to the Jalali calendar and back, day by day', () => {
  expect(toJalali(new Date(2024, 2, 19))).toEqual({ jy: 1402, jm: 12, jd: 29 });
  expect(toJalali(new Date(2025, 2, 20))).toEqual({ jy: 1403, jm: 12, jd: 30 });
  expect([1402, 1403, 1404].map(year => jalaliMonthLength(year, 12))).toEqual([29, 30, 29]);
  const platform = new Intl.DateTimeFormat('en-u-ca-persian', { dateStyle: 'short' });
  // The loop moves one and the same date on, by calendar days and not by 24 hours, so it stays at
  // local midnight.
  for (const date = new Date(1990, 0, 1); date.getFullYear() < 2060; date.setDate(date.getDate() + 1)) {
    const { jy, jm, jd } = toJalali(date);
    // Only the beginning is compared, as the platform may write an era after the year.
    const asWritten = platform.format(date).startsWith(`${jm}/${jd}/${jy}`);
    const comesBack = jalaliToDate(jy, jm, jd).getTime() === date.getTime();
    if (!asWritten || !comesBack) throw new Error(`${date.toDateString()} is not ${jy}/${jm}/${jd}`);
  }
});

test('names a date', () => {
  expect(formatJalaliWeekdayDate(new Date(2024, 2, 20))).toBe('چهارشنبه، ۱ فروردین ۱۴۰۳');
  expect(formatJalaliDate('not a date')).toBe('');
});

// Hours before now; negative ones lie ahead. By day, 36 hours are one whole day and 47 ahead are
// tomorrow, while the text to the minute gives the date for anything ahead or a week old.
test.each([
  [36, 'دیروز', 'دیروز'],
  [5 / 60, 'امروز', '۵ دقیقه پیش'],
  [6 * 24, '۶ روز پیش', '۶ روز پیش'],
  [-47, 'فردا', '۷ دی ۱۴۰۵'],
  [-45 * 24, '۱ ماه دیگر', '۲۰ بهمن ۱۴۰۵'],
  [800 * 24, '۲ سال پیش', '۲۶ مهر ۱۴۰۳'],
])('says how long ago %d hours were', (hours, byDay, byMinute) => {
  const date = new Date(NOW.getTime() - hours * 3_600_000);
  expect([relativeDayText(date), relativeTimeText(date)]).toEqual([byDay, byMinute]);
});

test('writes durations', () => {
  expect([-5, 45, 120, 135].map(formatMinutesText)).toEqual([
    '۰ دقیقه',
    '۴۵ دقیقه',
    '۲ ساعت',
    '۲ ساعت و ۱۵ دقیقه',
  ]);
  // From ten hours on the minutes are dropped: 659 is 10:59 and shows as 10.
  expect([0, 45, 60, 125, 659].map(minutes => minutesValueUnit(minutes).value)).toEqual([
    '۰',
    '۴۵',
    '۱',
    '۲:۰۵',
    '۱۰',
  ]);
});

test('writes numbers', () => {
  expect([1234567, '1234567', 999, 12.9, -3, '', 'abc', null].map(formatCount)).toEqual([
    '۱٬۲۳۴٬۵۶۷',
    '۱٬۲۳۴٬۵۶۷',
    '۹۹۹',
    '۱۲',
    '۰',
    '۰',
    '۰',
    '۰',
  ]);
  // Halves round upwards, so -1234.5 becomes -1234 and 1234.5 becomes 1235. -0.4 rounds to zero
  // and carries no minus.
  expect([-1234.5, 1234.5, -0.4, NaN].map(formatSignedNumber)).toEqual(['−۱٬۲۳۴', '۱٬۲۳۵', '۰', '۰']);
  expect(formatXp(2500, true)).toBe('\u2066+۲٬۵۰۰XP\u2069');
});
