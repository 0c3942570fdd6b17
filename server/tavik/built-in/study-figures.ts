import { NO_SUBJECT } from '#contract/rules/activity';
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { SubjectDay } from '../../study/history';
import { ALL_TIME, daysText, type Span } from './spans';
import { dayPlus, daysBetween, fa, percentText, weekdayOf } from './words';

/** What is counted. */
export type Measure =
  'time' | 'average' | 'daily' | 'weekly' | 'days' | 'sessions' | 'tests' | 'share' | 'wrong';

export type Rows = readonly SubjectDay[];

export const sum = (rows: Rows, key: 'seconds' | 'sessions' | 'tests' | 'correctTests') =>
  rows.reduce((total, row) => total + row[key], 0);
export const minutesOf = (rows: Rows) => Math.floor(sum(rows, 'seconds') / 60);
export const studyDaysOf = (rows: Rows) =>
  new Set(rows.filter(({ seconds }) => seconds >= 60).map(({ day }) => day)).size;
export const correctShare = (rows: Rows) => sum(rows, 'correctTests') / sum(rows, 'tests');

const isOn = (day: string, { weekdays }: Span) => !weekdays || weekdays.includes(weekdayOf(day));
export const inSpan = (rows: Rows, span: Span) =>
  rows.filter(({ day }) => day >= span.from && day <= span.to && isOn(day, span));
/** All days of a span, with study or without. All time begins with the first study. */
export function daysOf(rows: Rows, span: Span): string[] {
  const start = span.from === ALL_TIME(span.to).from ? (rows[0]?.day ?? span.to) : span.from;
  const all = Array.from({ length: daysBetween(start, span.to) + 1 }, (_, i) => dayPlus(start, i));
  return all.filter(day => isOn(day, span));
}
/** Without the days before the first study of all. */
export const sinceFirst = (span: Span, first: string | undefined, today: string): Span =>
  first && first > span.from && first <= span.to
    ? { ...span, from: first, days: daysText(first, span.to, today) }
    : span;
/** Of one subject; null for all. */
export const ofSubject = (rows: Rows, subject: string | null) =>
  subject === null ? rows : rows.filter(({ subjectName }) => subjectName === subject);

/** Those with any value, the greatest first. */
export function ranked(
  rows: Rows,
  keyOf: (row: SubjectDay) => string,
  valueOf: (rows: Rows) => number | null,
) {
  const groups = new Map<string, SubjectDay[]>();
  for (const row of rows) {
    const own = groups.get(keyOf(row));
    if (own) own.push(row);
    else groups.set(keyOf(row), [row]);
  }
  return [...groups]
    .map(([key, own]) => ({ key, value: valueOf(own) ?? 0 }))
    .filter(({ value }) => value > 0)
    .sort((one, other) => other.value - one.value);
}

/** On how many days so many minutes were studied. */
export const daysWith = (minutes: number, rows: Rows) =>
  ranked(rows, ({ day }) => day, minutesOf).filter(({ value }) => value >= minutes).length;

/** What was studied, as the object of a sentence. */
export const studied = (subject: string | null) =>
  subject === NO_SUBJECT ? 'بدون نام درس' : (subject ?? 'درس');
export const notStudied = (subject: string | null) =>
  subject ? `مطالعه‌ای با نام ${subject} ثبت نکرده‌ای` : 'مطالعه‌ای ثبت نکرده‌ای';
const noTests = (subject: string | null) => `تستی${subject ? ` از ${subject}` : ''} ثبت نکرده‌ای`;
const behind = (subject: string | null) => (subject ? ` ${subject}` : '');

/** When, as the beginning of a sentence. */
export const when = ({ name, days }: Span) => (days ? `${name}، ${days}،` : name);

interface Figure {
  /** Of rows from so many days. Null or 0 where there is nothing to tell. */
  of(rows: Rows, days?: number): number | null;
  text(value: number): string;
  /** The rest of a sentence that began with when. */
  said(value: number, subject: string | null, rows: Rows): string;
  none(subject: string | null): string;
}

/** Studied time, as a whole or for each of some days. */
const timeFor = (each: string, of: Figure['of']): Figure => ({
  of,
  text: value => `${each}${formatMinutesText(value)}`,
  said: (value, subject) => `${each}**${formatMinutesText(value)}** ${studied(subject)} خوانده‌ای`,
  none: notStudied,
});

export const figures: Record<Measure, Figure> = {
  time: timeFor('', minutesOf),
  daily: timeFor('روزی ', (rows, days = 1) => Math.round(minutesOf(rows) / days)),
  weekly: timeFor('هفته‌ای به‌طور میانگین ', (rows, days = 7) =>
    Math.round(minutesOf(rows) / Math.max(1, days / 7)),
  ),
  average: {
    of: rows => Math.round(minutesOf(rows) / (studyDaysOf(rows) || 1)),
    text: value => `روزی ${formatMinutesText(value)}`,
    said: (value, subject, rows) =>
      `${fa(studyDaysOf(rows))} روز ${studied(subject)} خوانده‌ای، هر روز به‌طور میانگین **${formatMinutesText(value)}**`,
    none: notStudied,
  },
  days: {
    of: rows => studyDaysOf(rows),
    text: value => `${fa(value)} روز`,
    said: (value, subject) => `**${fa(value)} روز** ${studied(subject)} خوانده‌ای`,
    none: notStudied,
  },
  sessions: {
    of: rows => sum(rows, 'sessions'),
    text: value => `${fa(value)} جلسه`,
    said: (value, subject, rows) =>
      `**${fa(value)} جلسه**${behind(subject)} داشته‌ای، هر کدام به‌طور میانگین ${formatMinutesText(Math.round(minutesOf(rows) / value))}`,
    none: notStudied,
  },
  tests: {
    of: rows => sum(rows, 'tests'),
    text: value => `${fa(value)} تست`,
    said: (value, subject, rows) =>
      `**${fa(value)} تست**${behind(subject)} زده‌ای و ${percentText(correctShare(rows))} آن‌ها درست بوده`,
    none: noTests,
  },
  share: {
    of: rows => (sum(rows, 'tests') ? Math.round(100 * correctShare(rows)) : null),
    text: value => `${fa(value)} درصد`,
    said: (value, subject, rows) =>
      `**${fa(value)} درصد** تست‌های${subject ? ` ${subject}` : 'ت'} را درست زده‌ای: ${fa(sum(rows, 'correctTests'))} از ${fa(sum(rows, 'tests'))}`,
    none: noTests,
  },
  wrong: {
    of: rows => sum(rows, 'tests') - sum(rows, 'correctTests'),
    text: value => `${fa(value)} تست غلط`,
    said: (value, subject, rows) =>
      `**${fa(value)} تست**${behind(subject)} را غلط زده‌ای، از ${fa(sum(rows, 'tests'))} تست`,
    none: subject => `تست غلطی${subject ? ` از ${subject}` : ''} ثبت نکرده‌ای`,
  },
};

/** Time is compared by the day where the spans, of so many days, are of unlike length. */
export const timeOver = (lengths: readonly number[]) =>
  Math.max(...lengths) > 1.1 * Math.min(...lengths) ? 'daily' : 'time';
