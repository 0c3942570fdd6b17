/*
 * Gathers the numbers behind a study report and shapes them into metrics and charts. The period
 * and the equally long one before it are summed in the same way, and the metrics set one against
 * the other. Charts are drawn from the current period alone. Values stay in minutes here, and the
 * model, the built-in words and the number check all work from this one object.
 */
import { NO_SUBJECT } from '#contract/rules/activity';
import { DAY_MS, type DayRange, tehranDayKey, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { TavikChart, TavikChartPoint, TavikMetric } from '#contract/tavik';
import { listRhythm, listSubjectBreakdown } from '../analytics/charts';
import type { Query } from '../core/database';
import { findDoneTodos, countOpenTodos } from '../planning/todos';
import { countTests, listSubjectProgress, type SubjectProgress } from '../study/progress';
import { listStudyDays, type StudyDay } from '../study/totals';
import { daysBetween, fa, monthDayText } from './built-in/words';

const MAX_SHARES = 6;
const REST = 'سایر';
const STRETCHES = 6;

/** Everything that a report says in numbers. Its words only tell what stands here. */
export interface ReportFigures {
  today: string;
  days: number;
  minutes: number;
  /** Of the same number of days before. */
  previousMinutes: number;
  studyDays: number;
  openTodos: number;
  doneTodos: number;
  tests: number;
  subjects: SubjectProgress[];
  /** Studied without a subject. */
  freeMinutes: number;
  /** By part of the day. */
  rhythm: TavikChartPoint[];
  metrics: TavikMetric[];
  charts: TavikChart[];
}

export async function collectFigures(
  sql: Query,
  userId: string,
  days: number,
  now: Date,
): Promise<ReportFigures> {
  const today = tehranDayKey(now);
  // Both ends count. For 30 days the period runs from 29 days ago to today, and the one before
  // from 59 to 30 days ago, so they touch without sharing a day.
  const period = { from: tehranDayKeyPlus(now, 1 - days), to: today };
  const before = { from: tehranDayKeyPlus(now, 1 - 2 * days), to: tehranDayKeyPlus(now, -days) };
  // One function for both periods keeps the comparison fair: a change to what is summed reaches
  // both sides of each delta.
  const sumsIn = async (range: DayRange) => {
    const [studied, tests, done] = await Promise.all([
      listStudyDays(sql, userId, range),
      countTests(sql, userId, range),
      findDoneTodos(sql, userId, range),
    ]);
    return { ...sumUp(studied), ...tests, doneTodos: done.count, studied };
  };
  const [current, previous, openTodos, subjects, shares, parts] = await Promise.all([
    sumsIn(period),
    sumsIn(before),
    countOpenTodos(sql, userId),
    listSubjectProgress(sql, userId, days, now),
    listSubjectBreakdown(sql, userId, days, now),
    listRhythm(sql, userId, days, now),
  ]);
  const rhythm = parts.map(({ bucket, systemMinutes, manualMinutes }) => {
    return { label: bucket, value: systemMinutes + manualMinutes };
  });
  const { minutes, studyDays, tests, doneTodos, studied } = current;
  const figures = { today, days, minutes, studyDays, tests, doneTodos, openTodos, rhythm };
  return {
    ...figures,
    previousMinutes: previous.minutes,
    subjects: subjects.filter(({ subjectName }) => subjectName !== NO_SUBJECT),
    freeMinutes: subjects.find(({ subjectName }) => subjectName === NO_SUBJECT)?.minutes ?? 0,
    metrics: hasContent({ minutes, openTodos, doneTodos }) ? metricsOf(current, previous) : [],
    charts: minutes ? chartsOf(studied, shares, rhythm, { days, now }) : [],
  };
}

/** Without any study or todo there is nothing to report. */
export const hasContent = ({
  minutes,
  openTodos,
  doneTodos,
}: Pick<ReportFigures, 'minutes' | 'openTodos' | 'doneTodos'>) => minutes + openTodos + doneTodos > 0;

interface Sums {
  minutes: number;
  studyDays: number;
  tests: number;
  correctTests: number;
  doneTodos: number;
}

/**
 * A day listed with zero minutes is no study day, or it would pull down the average per study day.
 */
function sumUp(studied: readonly StudyDay[]): Pick<Sums, 'minutes' | 'studyDays'> {
  return {
    minutes: studied.reduce((sum, { minutes }) => sum + minutes, 0),
    studyDays: studied.filter(({ minutes }) => minutes > 0).length,
  };
}

export const MINUTES = 'دقیقه';
const oneDecimal = (value: number) => Math.round(value * 10) / 10;

/** The keys stay as they are: saved reports are compared by them. */
const measures: { key: string; label: string; unit: string; of: (sums: Sums) => number | null }[] = [
  { key: 'study_minutes', label: 'زمان مطالعه', unit: MINUTES, of: ({ minutes }) => minutes },
  { key: 'study_days', label: 'روزهای مطالعه', unit: 'روز', of: ({ studyDays }) => studyDays },
  {
    key: 'minutes_per_study_day',
    label: 'میانگین هر روز مطالعه',
    unit: MINUTES,
    // No study days means an average of 0, which is still shown; without tests the share below is
    // null, and that metric is left out.
    of: ({ minutes, studyDays }) => (studyDays ? minutes / studyDays : 0),
  },
  { key: 'tests', label: 'تست‌های زده‌شده', unit: 'تست', of: ({ tests }) => tests },
  {
    key: 'correct_share',
    label: 'تست‌های درست',
    unit: 'درصد',
    of: ({ tests, correctTests }) => (tests ? (100 * correctTests) / tests : null),
  },
  { key: 'todos_done', label: 'کارهای انجام‌شده', unit: 'کار', of: ({ doneTodos }) => doneTodos },
];

function metricsOf(current: Sums, previous: Sums): TavikMetric[] {
  return measures.flatMap(({ key, label, unit, of }) => {
    // The delta is a change in percent: from 60 to 185 minutes is 125 / 60, so 208.3. It is null
    // where the older value is 0 or missing, because there is nothing to divide by.
    const [value, old] = [of(current), of(previous)];
    if (value === null) return [];
    const delta = old ? oneDecimal((100 * (value - old)) / old) : null;
    return [{ key, label, value: oneDecimal(value), unit, delta }];
  });
}

function chartsOf(
  studied: readonly StudyDay[],
  shares: readonly { subjectName: string; minutes: number }[],
  rhythm: TavikChartPoint[],
  { days, now }: { days: number; now: Date },
): TavikChart[] {
  // Aims at six points: 30 days give stretches of 5 days, while 6 days or fewer give one point a
  // day.
  const length = Math.ceil(days / STRETCHES);
  return [
    {
      key: 'trend',
      type: 'line',
      title: 'روند مطالعه',
      caption: length === 1 ? 'دقیقه در هر روز' : `دقیقه در هر ${fa(length)} روز`,
      series: trendOf(studied, { days, length, now }),
    },
    {
      key: 'subjects',
      type: 'donut',
      title: 'سهم درس‌ها',
      caption: 'دقیقه‌ی مطالعه‌ی هر درس',
      series: largest(shares.map(({ subjectName, minutes }) => ({ label: subjectName, value: minutes }))),
    },
    {
      key: 'rhythm',
      type: 'bars',
      title: 'کی بیشتر می‌خوانی؟',
      caption: 'دقیقه در هر بخش روز',
      series: rhythm,
    },
  ];
}

/** Stretches of the same length, the last one up to today, each named after its first day. */
function trendOf(
  studied: readonly StudyDay[],
  { days, length, now }: { days: number; length: number; now: Date },
): TavikChartPoint[] {
  // Counted back from today, so a period that does not divide evenly has its short stretch at the
  // start. Seven days in stretches of 2 give four points, the first of them holding one day.
  const count = Math.ceil(days / length);
  const today = tehranDayKey(now);
  return Array.from({ length: count }, (_, place) => {
    const left = count - 1 - place;
    // The cap at days - 1 keeps the label of a short first stretch inside the period. For 7 days
    // it would otherwise name a day 7 days back, where the period begins 6 days back.
    const first = tehranDayKey(
      new Date(now.getTime() - Math.min(days - 1, (left + 1) * length - 1) * DAY_MS),
    );
    const value = studied
      .filter(({ day }) => Math.floor(daysBetween(day, today) / length) === left)
      .reduce((sum, { minutes }) => sum + minutes, 0);
    return { label: monthDayText(first), value };
  });
}

/** The largest shares, and the rest as one. A subject may bear the name of the rest. */
function largest(shares: TavikChartPoint[]): TavikChartPoint[] {
  const named = shares.filter(({ label }) => label !== REST);
  // Nothing is sorted here, so the shares must come in with the largest first. Six subjects are
  // shown whole, but seven become five and a rest. A subject named like the rest is added to it,
  // so that the label does not appear twice.
  const shown = named.slice(
    0,
    named.length === shares.length && named.length <= MAX_SHARES ? MAX_SHARES : MAX_SHARES - 1,
  );
  const rest = shares.filter(share => !shown.includes(share)).reduce((sum, { value }) => sum + value, 0);
  return rest ? [...shown, { label: REST, value: rest }] : shown;
}
