import type {
  HeatmapEntry,
  HeatmapQuery,
  RhythmBucket,
  SubjectBreakdownEntry,
  WeeklyTrendEntry,
} from '#contract/analytics';
import { NO_SUBJECT } from '#contract/rules/activity';
import { jalaliOfDayKey, jalaliYearRange } from '#contract/rules/jalali';
import {
  DAY_MS,
  tehranDayKey,
  tehranDayKeyPlus,
  tehranDayStart,
  tehranWeekStartKey,
} from '#contract/rules/tehran-day';
import type { Query } from '../core/database';
import { subjectColor } from '../study/subjects';
import { listStudyDays } from '../study/totals';

const MAX_SUBJECTS = 100;

export async function listHeatmap(
  sql: Query,
  userId: string,
  { from, to, year }: HeatmapQuery,
  now: Date,
): Promise<HeatmapEntry[]> {
  const range = from && to ? { from, to } : jalaliYearRange(year ?? jalaliOfDayKey(tehranDayKey(now)).jy);
  const days = await listStudyDays(sql, userId, range);
  return days.map(({ day, minutes, timedMinutes }) => {
    return { date: day, minutes, systemMinutes: timedMinutes, manualMinutes: minutes - timedMinutes };
  });
}

export async function listWeeklyTrend(
  sql: Query,
  userId: string,
  weeks: number,
  now: Date,
): Promise<WeeklyTrendEntry[]> {
  const first = Date.parse(tehranWeekStartKey(now)) - (weeks - 1) * 7 * DAY_MS;
  const start = new Date(first).toISOString().slice(0, 10);
  const studied = await sql<{ week: number; minutes: number; systemMinutes: number; sessions: number }[]>`
    select (day - ${start}::date) / 7 as week, sum(minutes) as minutes,
           sum(timed_seconds / 60) as system_minutes, sum(timed_entries) as sessions
    from study.days where user_id = ${userId} and day between ${start} and ${tehranDayKey(now)} group by week`;
  const byWeek = new Map(studied.map(row => [row.week, row]));
  return Array.from({ length: weeks }, (_, week) => {
    const { minutes = 0, systemMinutes = 0, sessions = 0 } = byWeek.get(week) ?? {};
    return {
      weekLabel: `هفته ${weekNumber(new Date(first + (week * 7 + 6) * DAY_MS))}`,
      minutes,
      sessions,
      systemMinutes,
      manualMinutes: minutes - systemMinutes,
    };
  });
}

/** The first week of a year is the one that holds its first day. Takes the week's Friday. */
function weekNumber(friday: Date): number {
  const { jm, jd } = jalaliOfDayKey(friday.toISOString().slice(0, 10));
  const dayOfYear = (jm - 1) * 30 + Math.min(jm - 1, 6) + jd;
  return Math.ceil(dayOfYear / 7);
}

/** Each part of the day goes from its first hour to the first hour of the next; the night goes on until the morning. */
export const PARTS = ['صبح', 'ظهر', 'عصر', 'شب'];
export const FIRST_HOURS = [5, 11, 15, 19];

/** Study that lasted from one part of the day to the next counts for both, by its share of each. */
export async function listRhythm(
  sql: Query,
  userId: string,
  days: number,
  now: Date,
): Promise<RhythmBucket[]> {
  const today = tehranDayKey(now);
  const midnight = tehranDayStart(today).getTime() / 1000;
  const [morning, noon, evening, night] = FIRST_HOURS.map(hour => hour * 3600);
  const rows = await sql<{ timed: boolean; parts: number[] }[]>`
    with entry as materialized ( -- or each sum would reckon them anew
      select timed, seconds / (until - since) as pace, since - midnight as since, until - midnight as until
      from study.ledger, lateral (
        select date_part('epoch', started_at) as since, date_part('epoch', ended_at) as until,
               ${midnight}::float8 + 86400 * (day - ${today}::date) as midnight
      ) seconds
      where user_id = ${userId} and day between ${tehranDayKeyPlus(now, 1 - days)} and ${today}
    )
    select timed, array[
      sum(pace * greatest(0, least(until, ${noon!}) - greatest(since, ${morning!}))),
      sum(pace * greatest(0, least(until, ${evening!}) - greatest(since, ${noon!}))),
      sum(pace * greatest(0, least(until, ${night!}) - greatest(since, ${evening!}))),
      sum(pace * (greatest(0, until - greatest(since, ${night!})) + greatest(0, least(until, ${morning!}) - since)))
    ] as parts
    from entry group by timed`;
  const minutes = (kind: boolean, part: number) =>
    Math.round((rows.find(({ timed }) => timed === kind)?.parts[part] ?? 0) / 60);
  return PARTS.map((bucket, part) => {
    return { bucket, systemMinutes: minutes(true, part), manualMinutes: minutes(false, part) };
  });
}

export async function listSubjectBreakdown(
  sql: Query,
  userId: string,
  days: number,
  now: Date,
): Promise<SubjectBreakdownEntry[]> {
  const rows = await sql<Omit<SubjectBreakdownEntry, 'color'>[]>`
    select coalesce(subject_name, ${NO_SUBJECT}) as subject_name, sum(seconds) / 60 as minutes,
           100.0 * sum(seconds) / sum(sum(seconds)) over () as percentage
    from study.ledger
    where user_id = ${userId} and day between ${tehranDayKeyPlus(now, 1 - days)} and ${tehranDayKey(now)}
    group by 1 order by sum(seconds) desc, 1 limit ${MAX_SUBJECTS}`;
  return rows
    .filter(({ minutes }) => minutes > 0)
    .map(row => ({ color: subjectColor(row.subjectName), ...row }));
}
