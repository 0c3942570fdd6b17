import { NO_SUBJECT } from '#contract/rules/activity';
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { SubjectDay } from '../../study/history';
import type { Span } from './spans';
import type { Measure } from './study-question';
import { fa, percentText, weekdayOf } from './words';

export type Rows = readonly SubjectDay[];

export const sum = (rows: Rows, key: 'seconds' | 'sessions' | 'tests' | 'correctTests') =>
  rows.reduce((total, row) => total + row[key], 0);
export const minutesOf = (rows: Rows) => Math.floor(sum(rows, 'seconds') / 60);
export const studyDaysOf = (rows: Rows) =>
  new Set(rows.filter(({ seconds }) => seconds >= 60).map(({ day }) => day)).size;
export const correctShare = (rows: Rows) => sum(rows, 'correctTests') / sum(rows, 'tests');

export const inSpan = (rows: Rows, { from, to, weekday }: Span) =>
  rows.filter(({ day }) => day >= from && day <= to && (weekday === undefined || weekdayOf(day) === weekday));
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
  /** Null or 0 where there is nothing to tell. */
  of(rows: Rows): number | null;
  text(value: number): string;
  /** The rest of a sentence that began with when. */
  said(value: number, subject: string | null, rows: Rows): string;
  none(subject: string | null): string;
}

export const figures: Record<Measure, Figure> = {
  time: {
    of: minutesOf,
    text: formatMinutesText,
    said: (value, subject) => `**${formatMinutesText(value)}** ${studied(subject)} خوانده‌ای`,
    none: notStudied,
  },
  average: {
    of: rows => Math.round(minutesOf(rows) / (studyDaysOf(rows) || 1)),
    text: value => `روزی ${formatMinutesText(value)}`,
    said: (value, subject, rows) =>
      `${fa(studyDaysOf(rows))} روز ${studied(subject)} خوانده‌ای، هر روز به‌طور میانگین **${formatMinutesText(value)}**`,
    none: notStudied,
  },
  days: {
    of: studyDaysOf,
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
  longest: {
    of: rows => Math.floor(Math.max(0, ...rows.map(({ longestSeconds }) => longestSeconds)) / 60),
    text: formatMinutesText,
    said: (value, subject) => `بلندترین جلسه‌ات${behind(subject)} **${formatMinutesText(value)}** بوده`,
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
