import type { GamificationProgress } from '#contract/gamification';
import { jalaliOfDayKey } from '#contract/rules/jalali';
import { twoDigits } from '#contract/rules/digits';
import { levelOf } from '#contract/rules/level';
import {
  type DayRange,
  tehranDayKey,
  tehranDayKeyPlus,
  tehranWeekStartKey,
} from '#contract/rules/tehran-day';
import type { StudyCalendarMonth, TodayStats } from '#contract/study';
import type { Query } from '../core/database';
import type { Totals } from './ledger';
import { findOpenSession, forgottenBefore } from './sessions';

const nothing: Totals = { xp: 0, minutes: 0, streak: 0, lastDay: null };

/** Where a student stands at this moment. */
export async function findProgress(sql: Query, userId: string, now: Date): Promise<GamificationProgress> {
  const [totals = nothing] = await sql<Totals[]>`
    select xp, minutes, streak, last_day from study.totals where user_id = ${userId}`;
  return {
    userId,
    totalXp: totals.xp,
    totalStudyMinutes: totals.minutes,
    streak: currentStreak(totals, now),
    ...levelOf(totals.xp),
  };
}

/** A streak holds until the end of the day after its last one. */
export function currentStreak({ streak, lastDay }: Pick<Totals, 'streak' | 'lastDay'>, now: Date): number {
  return lastDay && lastDay >= tehranDayKeyPlus(now, -1) ? streak : 0;
}

/** By hand one can enter anything. */
export async function hasStudiedByTimer(sql: Query, userId: string): Promise<boolean> {
  const { count } = await sql`
    select from study.days where user_id = ${userId} and timed_seconds >= 60 limit 1`;
  return count > 0;
}

export interface StudyDay {
  /** As yyyy-mm-dd. */
  day: string;
  minutes: number;
  timedMinutes: number;
  xp: number;
}

/** The days with study or XP from one day to another, both included. */
export async function listStudyDays(sql: Query, userId: string, { from, to }: DayRange) {
  return sql<StudyDay[]>`
    select day, minutes, timed_seconds / 60 as timed_minutes, xp from study.days
    where user_id = ${userId} and day between ${from} and ${to} order by day`;
}

/** The latest days with at least so many minutes of study, up to and with one day, the newest first. */
export async function listLongDays(
  sql: Query,
  userId: string,
  { least, until, limit }: { least: number; until: string; limit: number },
) {
  return sql<Pick<StudyDay, 'day' | 'minutes'>[]>`
    select day, minutes from study.days
    where user_id = ${userId} and minutes >= ${least} and day <= ${until}
    order by day desc limit ${limit}`;
}

/**
 * The students whose last day of study is one of these, both included, and who are not studying now: the next of
 * them after one, in the order of their ids.
 */
export async function listStudentsLastSeen(
  sql: Query,
  { from, to, after, limit }: { from: string; to: string; after: string | null; limit: number },
  now: Date,
): Promise<string[]> {
  const students = await sql<{ userId: string }[]>`
    select user_id from study.totals
    where last_day between ${from} and ${to} and (${after}::uuid is null or user_id > ${after})
      and not exists (
        select from study.sessions
        where sessions.user_id = totals.user_id and duration_seconds is null
          and started_at > ${forgottenBefore(now)}
      )
    order by user_id limit ${limit}`;
  return students.map(({ userId }) => userId);
}

export async function findTodayStats(sql: Query, userId: string, now: Date): Promise<TodayStats> {
  const today = tehranDayKey(now);
  const [[sums], { streak }, activeSession] = await Promise.all([
    sql<[Pick<TodayStats, 'todaySeconds' | 'weekSeconds' | 'todayXp' | 'totalSessions'>]>`
      select coalesce(sum(timed_seconds + manual_seconds), 0) as week_seconds,
             coalesce(sum(timed_seconds + manual_seconds) filter (where day = ${today}), 0) as today_seconds,
             coalesce(sum(xp) filter (where day = ${today}), 0) as today_xp,
             coalesce(sum(timed_entries + manual_entries) filter (where day = ${today}), 0) as total_sessions
      from study.days
      where user_id = ${userId} and day between ${tehranWeekStartKey(now)} and ${today}`,
    findProgress(sql, userId, now),
    findOpenSession(sql, userId, now),
  ]);
  return { streak, activeSession, ...sums };
}

/** Up to today, with the days without study. They are asked for by the Gregorian month, and named as students do. */
export async function findMonth(
  sql: Query,
  userId: string,
  { year, month }: { year: number; month: number },
  now: Date,
): Promise<StudyCalendarMonth> {
  const today = tehranDayKey(now);
  const prefix = `${year}-${twoDigits(month)}-`;
  const length = new Date(Date.UTC(year, month, 0)).getUTCDate();
  const keys = Array.from({ length }, (_, i) => prefix + twoDigits(i + 1));
  const studied = await listStudyDays(sql, userId, { from: keys[0]!, to: keys.at(-1)! });
  const minutes = new Map(studied.map(day => [day.day, day.minutes]));
  return {
    days: keys
      .filter(key => key <= today)
      .map(key => ({ day: jalaliOfDayKey(key).jd, totalMinutes: minutes.get(key) ?? 0 })),
    todayDay: today.startsWith(prefix) ? jalaliOfDayKey(today).jd : 0,
  };
}
