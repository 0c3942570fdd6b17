import { ActivitySource } from '#contract/rules/activity';
import { DAY_MS, MINUTE_MS, nextTehranMidnight, tehranDayKey } from '#contract/rules/tehran-day';
import type { Activity, NewActivity } from '#contract/study';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { withoutNulls } from '../core/without-nulls';
import { changeStudy } from './ledger';

/** What a timer is said to have measured longer ago counts like an entry by hand. */
const LATEST_TIMED_MS = 7 * DAY_MS;

const columns = (sql: Query) =>
  sql`id, subject_name, activity_type, notes, total_tests, correct_tests, duration_minutes, date,
      started_at, ended_at, source`;

export async function listActivities(sql: Query, userId: string, date: string): Promise<Activity[]> {
  const rows = await sql<Activity[]>`
    select ${columns(sql)} from study.activities
    where user_id = ${userId} and date = ${date} order by started_at`;
  return rows.map(withoutNulls);
}

export async function findActivity(sql: Query, userId: string, id: string) {
  const [row] = await sql<Activity[]>`
    select ${columns(sql)} from study.activities where id = ${id} and user_id = ${userId}`;
  return row && withoutNulls(row);
}

export async function addActivity(sql: Sql, userId: string, activity: NewActivity, now: Date) {
  const { source = ActivitySource.Manual, startedAt, endedAt, durationMinutes } = activity;
  const isTimed = source === ActivitySource.Timer && now.getTime() - endedAt.getTime() <= LATEST_TIMED_MS;
  const row = {
    ...toRow(activity, now),
    ...(isTimed && { timedFrom: startedAt, timedUntil: endedAt, timedMinutes: durationMinutes }),
    userId,
    source,
  };
  return changeStudy(sql, userId, now, async tx => {
    await refuseOverlap(tx, userId, activity);
    const [added] = await tx<[{ id: string }]>`insert into study.activities ${tx(row)} returning id`;
    return { days: [activity.date], result: added };
  });
}

/**
 * Replaces the whole entry, but for its source. What a timer measured stays so only where the new times still hold
 * it: an edit never adds XP, to the entry or to another day.
 */
export async function replaceActivity(
  sql: Sql,
  userId: string,
  id: string,
  activity: NewActivity,
  now: Date,
) {
  const row = toRow(activity, now);
  const { startedAt, endedAt, durationMinutes } = activity;
  await changeStudy(sql, userId, now, async tx => {
    const [old] = await tx<{ date: string }[]>`
      select date from study.activities where id = ${id} and user_id = ${userId}`;
    if (!old) throw new Refusal(404, 'Study.ActivityNotFound', 'این فعالیت پیدا نشد. شاید پاک شده باشد.');
    await refuseOverlap(tx, userId, activity, id);
    await tx`
      update study.activities
      set ${tx(row)},
          (timed_from, timed_until, timed_minutes) = (
            select since, until, least(timed_minutes, ${durationMinutes}, ceil(extract(epoch from until - since) / 60))
            from (select greatest(timed_from, ${startedAt}) as since, least(timed_until, ${endedAt}) as until) still
            where timed_from is not null and since < until
          )
      where id = ${id}`;
    return { days: [old.date, activity.date], result: undefined };
  });
}

/** What is gone already stays gone: the answer to an earlier request may have been lost. */
export async function deleteActivity(sql: Sql, userId: string, id: string, now: Date) {
  await changeStudy(sql, userId, now, async tx => {
    const deleted = await tx<{ date: string }[]>`
      delete from study.activities where id = ${id} and user_id = ${userId} returning date`;
    return { days: deleted.map(({ date }) => date), result: undefined };
  });
}

function toRow(activity: NewActivity, now: Date) {
  const { subjectName, activityType, notes, totalTests, correctTests, durationMinutes, date } = activity;
  const { startedAt, endedAt } = activity;
  refuseImpossible(activity, now);
  return {
    subjectName: subjectName || null,
    activityType,
    notes: notes || null,
    totalTests: totalTests ?? null,
    correctTests: correctTests ?? null,
    durationMinutes,
    date,
    startedAt,
    endedAt,
  };
}

function refuseImpossible({ startedAt, endedAt, date, durationMinutes }: NewActivity, now: Date) {
  const length = endedAt.getTime() - startedAt.getTime();
  const lasted = durationMinutes * MINUTE_MS;
  const problems: [boolean, string, string][] = [
    [length <= 0, 'endedAt', 'پایان باید بعد از شروع باشد.'],
    [
      endedAt.getTime() > now.getTime() + MINUTE_MS,
      'endedAt',
      'پایان این بازه هنوز نرسیده است. ساعت دستگاه را بررسی کنید.',
    ],
    [date !== tehranDayKey(startedAt), 'date', 'تاریخ با ساعت شروع یکی نیست.'],
    [
      endedAt > nextTehranMidnight(startedAt),
      'endedAt',
      'این بازه از نیمه‌شب می‌گذرد. هر روز را جداگانه ثبت کنید.',
    ],
    // Half a minute counts as one, and a day's few seconds may have gone to the day beside it.
    [lasted > length + 2 * MINUTE_MS, 'durationMinutes', 'مدت از فاصله‌ی شروع تا پایان بیشتر است.'],
  ];
  const problem = problems.find(([found]) => found);
  if (!problem) return;
  const [, field, message] = problem;
  throw new Refusal(422, 'Study.InvalidRange', 'بازه‌ی زمانی درست نیست.', [{ field, message }]);
}

/** The client tells by this refusal that an earlier request was stored, though its reply was lost. */
async function refuseOverlap(
  tx: Query,
  userId: string,
  { date, startedAt, endedAt }: NewActivity,
  except: string | null = null,
) {
  const others = await tx`
    select from study.activities
    where user_id = ${userId} and date = ${date} and started_at < ${endedAt} and ended_at > ${startedAt}
      and id is distinct from ${except}
    limit 1`;
  if (others.length) {
    throw new Refusal(409, 'Study.Overlap', 'این بازه با فعالیت دیگری هم‌پوشانی دارد.');
  }
}
