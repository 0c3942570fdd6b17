import { NO_SUBJECT } from '#contract/rules/activity';
import type { DayRange } from '#contract/rules/tehran-day';
import type { Query } from '../core/database';

// What was studied before the latest of these takes too long to read. Nobody has as many in five years.
const MAX_ENTRIES = 50_000;
const MAX_SUBJECT_DAYS = 20_000;

const latestEntries = (sql: Query, userId: string, { from, to }: DayRange) => sql`
  (select * from study.ledger where user_id = ${userId} and day between ${from} and ${to}
   order by day desc limit ${MAX_ENTRIES})`;

export interface SubjectDay {
  /** As yyyy-mm-dd. */
  day: string;
  subjectName: string;
  seconds: number;
  /** Stretches of a minute or more, on the day on which they began. */
  sessions: number;
  longestSeconds: number;
  tests: number;
  correctTests: number;
}

/** What was studied of each subject on each day. */
export async function listSubjectDays(sql: Query, userId: string, range: DayRange) {
  const latestFirst = await sql<SubjectDay[]>`
    with entries as materialized ${latestEntries(sql, userId, range)}
    select day, coalesce(subject_name, ${NO_SUBJECT}) as subject_name, sum(seconds) as seconds,
           sum(sessions) as sessions, max(longest) as longest_seconds, sum(tests) as tests, sum(correct) as correct_tests
    from (
      select day, subject_name, seconds, 0 as sessions, 0 as longest, 0 as tests, 0 as correct from entries
      union all
      select min(day), subject_name, 0, 1, sum(seconds), 0, 0 from entries
      group by entry_id, subject_name having sum(seconds) >= 60
      union all
      select date, subject_name, 0, 0, 0, total_tests, coalesce(correct_tests, 0)
      from (
        select * from study.activities
        where user_id = ${userId} and date between ${range.from} and ${range.to} and total_tests > 0
        order by date desc limit ${MAX_ENTRIES}
      ) latest
    ) parts
    group by 1, 2 order by day desc, seconds limit ${MAX_SUBJECT_DAYS}`;
  return latestFirst.reverse();
}

export interface SubjectHour {
  subjectName: string;
  /** Of the day in Tehran, from 0 on. */
  hour: number;
  seconds: number;
}

/** At which hours each subject was studied. */
export async function listSubjectHours(sql: Query, userId: string, range: DayRange) {
  return sql<SubjectHour[]>`
    select coalesce(subject_name, ${NO_SUBJECT}) as subject_name, hour, round(sum(
             seconds * date_part('epoch', least(until, hour_end) - greatest(since, hour_start))
             / date_part('epoch', until - since))) as seconds
    from (
      select subject_name, seconds, started_at at time zone interval '3:30' as since, ended_at at time zone interval '3:30' as until
      from ${latestEntries(sql, userId, range)} latest where ended_at > started_at
    ) entry,
    lateral generate_series(date_trunc('hour', since), until, interval '1 hour') hour_start,
    lateral (select hour_start + interval '1 hour' as hour_end, date_part('hour', hour_start) as hour) at_hour
    where hour_start < until
    group by 1, 2 order by 2`;
}
