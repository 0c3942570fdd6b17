import { NO_SUBJECT } from '#contract/rules/activity';
import { type DayRange, tehranDayKey, tehranDayKeyPlus } from '#contract/rules/tehran-day';
import type { Query } from '../core/database';

const MAX_SUBJECTS = 40;
/** How far back a subject is still one of the student's. */
const REMEMBERED_DAYS = 120;

export interface SubjectProgress {
  subjectName: string;
  /** Of the period. */
  minutes: number;
  /** As yyyy-mm-dd, also before the period. */
  lastDay: string;
  tests: number;
  correctTests: number;
}

/** The subjects that the student has studied lately, with what was done in the past days; the most studied first. */
export async function listSubjectProgress(sql: Query, userId: string, days: number, now: Date) {
  const today = tehranDayKey(now);
  const from = tehranDayKeyPlus(now, 1 - days);
  return sql<SubjectProgress[]>`
    with studied as (
      select coalesce(subject_name, ${NO_SUBJECT}) as subject_name, max(day) as last_day,
             coalesce(sum(seconds) filter (where day >= ${from}), 0) / 60 as minutes
      from study.ledger
      where user_id = ${userId} and day between ${tehranDayKeyPlus(now, -REMEMBERED_DAYS)} and ${today}
      group by 1
    ), tested as (
      select coalesce(subject_name, ${NO_SUBJECT}) as subject_name, sum(total_tests) as tests,
             sum(correct_tests) as correct_tests
      from study.activities
      where user_id = ${userId} and date between ${from} and ${today} and total_tests > 0 group by 1
    )
    select subject_name, minutes, last_day, coalesce(tests, 0) as tests, coalesce(correct_tests, 0) as correct_tests
    from studied left join tested using (subject_name)
    order by minutes desc, last_day desc, subject_name limit ${MAX_SUBJECTS}`;
}

export async function countTests(sql: Query, userId: string, { from, to }: DayRange) {
  const [tests] = await sql<[Pick<SubjectProgress, 'tests' | 'correctTests'>]>`
    select coalesce(sum(total_tests), 0) as tests, coalesce(sum(correct_tests), 0) as correct_tests
    from study.activities where user_id = ${userId} and date between ${from} and ${to} and total_tests > 0`;
  return tests;
}

export interface SittingLengths {
  count: number;
  averageMinutes: number;
  longestMinutes: number;
}

/** How long the student studies at a stretch. */
export async function findSittingLengths(sql: Query, userId: string, days: number, now: Date) {
  const [lengths] = await sql<[SittingLengths]>`
    select count(*) as count, coalesce(round(avg(minutes)), 0) as average_minutes,
           coalesce(max(minutes), 0) as longest_minutes
    from (
      select sum(seconds) / 60 as minutes from study.ledger
      where user_id = ${userId} and day between ${tehranDayKeyPlus(now, 1 - days)} and ${tehranDayKey(now)}
      group by entry_id
    ) sittings where minutes > 0`;
  return lengths;
}
