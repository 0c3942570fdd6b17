import { randomUUID } from 'node:crypto';
import { ActivitySource } from '#contract/rules/activity';
import { DAY_MS, MINUTE_MS, nextTehranMidnight, tehranDayKey } from '#contract/rules/tehran-day';
import type { TimerRun } from '#contract/rules/day-pieces';
import { cutAround, freeParts, isPaused, type TimedPart, timedPart } from '#contract/rules/timer-runs';
import type { Activity, NewActivity, StoredActivity } from '#contract/study';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { idTaken, Refusal } from '../core/refusal';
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

export async function findActivity(sql: Query, { userId, id }: OwnedId) {
  const [row] = await sql<Activity[]>`
    select ${columns(sql)} from study.activities where id = ${id} and user_id = ${userId}`;
  return row && withoutNulls(row);
}

/**
 * An entry by hand needs its time for itself, and changes the one that has its id. Of what a timer measured, whatever
 * time is still free is stored.
 */
export async function addActivity(
  sql: Sql,
  { userId, id }: OwnedId,
  activity: NewActivity,
  now: Date,
): Promise<StoredActivity> {
  const source = activity.source ?? ActivitySource.Manual;
  if (source === ActivitySource.Manual && (await findActivity(sql, { userId, id }))) {
    await replaceActivity(sql, { userId, id }, activity, now);
    return { id, durationMinutes: activity.durationMinutes };
  }
  const row = { ...toRow(activity, now), userId, source };
  return changeStudy(sql, userId, now, async tx => {
    const stored =
      source === ActivitySource.Timer
        ? ((await findSentBefore(tx, row)) ?? (await storeTimed(tx, row, activity.runs, now)))
        : await storeByHand(tx, { ...row, id });
    const durationMinutes = stored.reduce((sum, part) => sum + part.durationMinutes, 0);
    return { days: [activity.date], result: { id: stored[0]!.id, durationMinutes } };
  });
}

type NewRow = ReturnType<typeof toRow> & { userId: string; source: number };

async function storeByHand(tx: Query, row: NewRow & { id: string }): Promise<StoredActivity[]> {
  await refuseOverlap(tx, row.userId, row);
  const stored = await tx<StoredActivity[]>`
    insert into study.activities ${tx(row)} on conflict (id) do nothing returning id, duration_minutes`;
  if (!stored.length) throw idTaken();
  return stored;
}

async function storeTimed(
  tx: Query,
  row: NewRow,
  runs: NewActivity['runs'],
  now: Date,
): Promise<StoredActivity[]> {
  const others = await findOverlaps(tx, row.userId, row);
  const sent = toPart({ ...row, runs });
  const parts = freeParts(
    sent,
    others.flatMap(other => toPart(other).runs),
  );
  if (!parts.length) throw overlap();
  for (const other of others) {
    const rest = cutAround(toPart(other), parts);
    if (rest.length === 1 && rest[0]!.end === other.endedAt.getTime()) continue;
    await tx`delete from study.activities where id = ${other.id}`;
    await insertParts(tx, other, rest, other.timedFrom !== null);
  }
  const isTimed = now.getTime() - sent.end <= LATEST_TIMED_MS;
  const sentAs = { sentFrom: row.startedAt, sentUntil: row.endedAt };
  return insertParts(tx, { ...row, ...sentAs, id: randomUUID() }, parts, isTimed);
}

const toPart = ({
  startedAt,
  endedAt,
  durationMinutes,
  runs,
}: Pick<StoredRow, 'startedAt' | 'endedAt' | 'durationMinutes' | 'runs'>) =>
  timedPart({ start: startedAt.getTime(), end: endedAt.getTime() }, durationMinutes, runs);

/** What was told of a stretch stays with its first part, but for the subject and the kind of study. */
function insertParts(
  tx: Query,
  row: NewRow & { id: string },
  parts: readonly TimedPart[],
  isTimed: boolean,
): Promise<StoredActivity[]> {
  const rows = parts.map((part, i) => {
    const [startedAt, endedAt] = [new Date(part.start), new Date(part.end)];
    return {
      ...row,
      ...(i > 0 && { id: randomUUID(), notes: null, totalTests: null, correctTests: null }),
      startedAt,
      endedAt,
      durationMinutes: part.minutes,
      runs: isPaused(part) ? tx.json(part.runs) : null,
      timedFrom: isTimed ? startedAt : null,
      timedUntil: isTimed ? endedAt : null,
      timedMinutes: isTimed ? part.minutes : null,
    };
  });
  return tx`insert into study.activities ${tx(rows)} returning id, duration_minutes`;
}

/**
 * What an earlier request has stored of the same stretch, though its answer was lost. What the student has told since
 * is added to it.
 */
async function findSentBefore(tx: Query, row: NewRow): Promise<StoredActivity[] | null> {
  const { userId, date, startedAt, endedAt, subjectName, activityType, notes, totalTests, correctTests } =
    row;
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
export async function replaceActivity(sql: Sql, { userId, id }: OwnedId, activity: NewActivity, now: Date) {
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
          runs = case when (started_at, ended_at) = (${startedAt}, ${endedAt}) then runs end,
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
export async function deleteActivity(sql: Sql, { userId, id }: OwnedId, now: Date) {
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
      'پایان این بازه هنوز نرسیده است. ساعت دستگاهت را بررسی کن.',
    ],
    [date !== tehranDayKey(startedAt), 'date', 'تاریخ با ساعت شروع یکی نیست.'],
    [
      endedAt > nextTehranMidnight(startedAt),
      'endedAt',
      'این بازه از نیمه‌شب می‌گذرد. هر روز را جداگانه ثبت کن.',
    ],
    // Half a minute counts as one, and a day's few seconds may have gone to the day beside it.
    [lasted > length + 2 * MINUTE_MS, 'durationMinutes', 'مدت از فاصله‌ی شروع تا پایان بیشتر است.'],
  ];
  const problem = problems.find(([found]) => found);
  if (!problem) return;
  const [, field, message] = problem;
  throw new Refusal(422, 'Study.InvalidRange', 'بازه‌ی زمانی درست نیست.', [{ field, message }]);
}

interface StoredRow extends NewRow {
  id: string;
  runs?: TimerRun[] | null | undefined;
  timedFrom: Date | null;
}

type Times = Pick<NewActivity, 'date' | 'startedAt' | 'endedAt'>;

function findOverlaps(tx: Query, userId: string, { date, startedAt, endedAt }: Times): Promise<StoredRow[]> {
  return tx<StoredRow[]>`
    select * from study.activities
    where user_id = ${userId} and date = ${date} and started_at < ${endedAt} and ended_at > ${startedAt}`;
}

async function refuseOverlap(tx: Query, userId: string, times: Times, except?: string) {
  const others = await findOverlaps(tx, userId, times);
  if (others.some(({ id }) => id !== except)) throw overlap();
}

/** The client looks by itself for what is in the way: perhaps an entry that was stored though its answer was lost. */
const overlap = () => new Refusal(409, 'Study.Overlap', 'این بازه با فعالیت دیگری هم‌پوشانی دارد.');
