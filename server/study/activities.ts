import { ActivitySource } from '#contract/rules/activity';
import { DAY_MS, MINUTE_MS, nextTehranMidnight, tehranDayKey } from '#contract/rules/tehran-day';
import type { TimerRun } from '#contract/rules/day-pieces';
import type { Activity, NewActivity, StoredActivity } from '#contract/study';
import type { Query, Sql } from '../core/database';
import { Refusal } from '../core/refusal';
import { withoutNulls } from '../core/without-nulls';
import { freeParts } from './free-parts';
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

/** An entry by hand needs its time for itself. Of what a timer measured, whatever time is still free is stored. */
export async function addActivity(
  sql: Sql,
  userId: string,
  activity: NewActivity,
  now: Date,
): Promise<StoredActivity> {
  const source = activity.source ?? ActivitySource.Manual;
  const row = { ...toRow(activity, now), userId, source };
  return changeStudy(sql, userId, now, async tx => {
    const stored =
      source === ActivitySource.Timer
        ? ((await findSentBefore(tx, row)) ?? (await storeTimed(tx, row, activity, now)))
        : await storeByHand(tx, row);
    const durationMinutes = stored.reduce((sum, part) => sum + part.durationMinutes, 0);
    return { days: [activity.date], result: { id: stored[0]!.id, durationMinutes } };
  });
}

type NewRow = ReturnType<typeof toRow> & { userId: string; source: number };

async function storeByHand(tx: Query, row: NewRow): Promise<StoredActivity[]> {
  if ((await findOverlaps(tx, row.userId, row)).length) throw overlap();
  return tx`insert into study.activities ${tx(row)} returning id, duration_minutes`;
}

async function storeTimed(
  tx: Query,
  row: NewRow,
  activity: NewActivity,
  now: Date,
): Promise<StoredActivity[]> {
  const parts = freeParts(activity, await findOverlaps(tx, row.userId, row));
  if (!parts.length) throw overlap();
  const isTimed = now.getTime() - row.endedAt.getTime() <= LATEST_TIMED_MS;
  const rows = parts.map((part, i) => ({
    ...row,
    ...(i > 0 && { notes: null, totalTests: null, correctTests: null }),
    ...part,
    sentFrom: row.startedAt,
    sentUntil: row.endedAt,
    timedFrom: isTimed ? part.startedAt : null,
    timedUntil: isTimed ? part.endedAt : null,
    timedMinutes: isTimed ? part.durationMinutes : null,
  }));
  return tx`insert into study.activities ${tx(rows)} returning id, duration_minutes`;
}

/**
 * What an earlier request has stored of the same stretch, though its answer was lost. What the student has told since
 * is added to it.
 */
async function findSentBefore(tx: Query, row: NewRow): Promise<StoredActivity[] | null> {
  const { userId, date, startedAt, endedAt, subjectName, activityType, notes, totalTests, correctTests } = row;
  const parts = await tx<StoredActivity[]>`
    update study.activities
    set subject_name = coalesce(${subjectName}, subject_name), activity_type = ${activityType}
    where user_id = ${userId} and date = ${date} and sent_from = ${startedAt} and sent_until = ${endedAt}
    returning id, duration_minutes`;
  const told = { ...(notes && { notes }), ...(totalTests && { totalTests, correctTests }) };
  if (parts.length && Object.keys(told).length) {
    await tx`update study.activities set ${tx(told)} where id = ${parts[0]!.id}`;
  }
  return parts.length ? parts : null;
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
    if ((await findOverlaps(tx, userId, activity, id)).length) throw overlap();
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

async function findOverlaps(
  tx: Query,
  userId: string,
  { date, startedAt, endedAt }: Pick<NewActivity, 'date' | 'startedAt' | 'endedAt'>,
  except: string | null = null,
): Promise<TimerRun[]> {
  const others = await tx<{ startedAt: Date; endedAt: Date }[]>`
    select started_at, ended_at from study.activities
    where user_id = ${userId} and date = ${date} and started_at < ${endedAt} and ended_at > ${startedAt}
      and id is distinct from ${except}`;
  return others.map(other => ({ start: other.startedAt.getTime(), end: other.endedAt.getTime() }));
}

/** The client looks by itself for what is in the way: perhaps an entry that was stored though its answer was lost. */
const overlap = () => new Refusal(409, 'Study.Overlap', 'این بازه با فعالیت دیگری هم‌پوشانی دارد.');
