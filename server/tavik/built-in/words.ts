import { toPersianDigits } from '#contract/rules/digits';
import { DAY_MS } from '#contract/rules/tehran-day';

export const fa = toPersianDigits;

/** What a student has written, so that nothing in it counts as markup: an escaped [ would begin a formula. */
export const quote = (text: string) =>
  `«${text
    .trim()
    .replace(/\s+/g, ' ')
    .replace(/[\\`*_{}<>#|~$&!]/g, '\\$&')
    .replace(/\](?=[([])/g, ']\u2060')}»`;

/** From one day to another, both as yyyy-mm-dd. */
export const daysBetween = (from: string, to: string) => (Date.parse(to) - Date.parse(from)) / DAY_MS;

export const dayPlus = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);

const calendar = new Intl.DateTimeFormat('fa-IR', {
  weekday: 'long',
  day: 'numeric',
  month: 'long',
  timeZone: 'UTC',
});

function datePartsOf(day: string) {
  const parts = new Map(calendar.formatToParts(new Date(day)).map(({ type, value }) => [type, value]));
  return (...types: Intl.DateTimeFormatPartTypes[]) =>
    types
      .map(type => parts.get(type))
      .join(' ')
      .replace(/(?<=پنج)(?=شنبه)/, '\u200C'); // as the rest of the app writes it
}

/** شنبه ۵ دی */
export const dayText = (day: string) => datePartsOf(day)('weekday', 'day', 'month');
/** ۵ دی */
export const monthDayText = (day: string) => datePartsOf(day)('day', 'month');

/** آذر */
export const monthName = (day: string) => datePartsOf(day)('month');

/** From Sunday on. */
export const weekdayOf = (day: string) => new Date(day).getUTCDay();
export const weekdayName = (weekday: number) => datePartsOf(dayPlus('1970-01-04', weekday))('weekday');

/** امروز، فردا، ۳ روز دیگر */
export function untilText(days: number): string {
  if (days <= 0) return 'امروز';
  return days === 1 ? 'فردا' : `${fa(days)} روز دیگر`;
}

/** As the end of a sentence: امروز است، فرداست، ۳ روز دیگر است */
export const isInText = (days: number) => (days === 1 ? 'فرداست' : `${untilText(days)} است`);

/** امروز، دیروز، ۳ روز پیش */
export function agoText(days: number): string {
  if (days <= 0) return 'امروز';
  return days === 1 ? 'دیروز' : `${fa(days)} روز پیش`;
}

export const percentText = (share: number) => `${fa(Math.round(100 * share))} درصد`;

export const numbered = (lines: string[]) => lines.map((line, i) => `${i + 1}. ${line}`).join('\n');
export const bullets = (lines: string[]) => lines.map(line => `- ${line}`).join('\n');

/** A subject may have a | in its name. */
const cell = (text: string) => text.replace(/(?<!\\)\|/g, '\\|');
export const table = (head: string[], rows: string[][]) =>
  [head, head.map(() => '---'), ...rows].map(cells => `| ${cells.map(cell).join(' | ')} |`).join('\n');

/** Paragraphs, without those that have nothing to say. */
export const paragraphs = (...texts: (string | false | null | undefined)[]) =>
  texts.filter(Boolean).join('\n\n');
