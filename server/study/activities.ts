import { createHash, randomUUID } from 'node:crypto';
import { ActivitySource } from '#contract/rules/activity';
import { DAY_MS, MINUTE_MS, tehranDayKey } from '#contract/rules/tehran-day';
import { type ActivityPiece, splitBlockByDay, type TimerRun } from '#contract/rules/day-pieces';
import { cutAround, freeParts, isPaused, type TimedPart, timedPart } from '#contract/rules/timer-runs';
import type { Activity, NewActivity, StoredActivity } from '#contract/study';
import type { Query, Sql } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { idTaken, Refusal } from '../core/refusal';
import { withoutNulls } from '../core/without-nulls';
import { changeStudy } from './ledger';

/** What a timer is said to have measured longer ago counts like an entry by hand. */
const LATEST_TIMED_MS = 7 * DAY_MS;
/** From the start of a stopwatch to its end, with all its pauses. */
const LONGEST_MS = 31 * DAY_MS;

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
 * Stores study once: with an id that is there already, that is the answer. What a timer measured may take several days,
 * and of it whatever time is still free is stored. An entry by hand needs its time for itself.
 */
export async function addActivity(
  sql: Sql,
  { userId, id }: OwnedId,
  activity: NewActivity,
  now: Date,
): Promise<StoredActivity> {
  const { source = ActivitySource.Manual } = activity;
  const row = { ...toRow(activity, now), id, userId, source, partOf: null };
  return changeStudy(sql, userId, now, async tx => {
    let parts: Pick<StoredRow, 'userId' | 'date' | 'durationMinutes'>[] = await tx<StoredRow[]>`
      select user_id, date, duration_minutes from study.activities where id = ${id} or part_of = ${id}`;
    if (parts.some(part => part.userId !== userId)) throw idTaken();
    if (!parts.length) {
      const { start, end, minutes, runs } = toPart({ ...row, runs: activity.runs });
      const days = splitBlockByDay({ start: new Date(start), end: new Date(end), minutes, runs });
      const [free, others]: [TimedPart[], StoredRow[]] = [[], []];
      for (const day of days) {
        const piece = timedPart(rangeOf(day), day.minutes, runs);
        const inTheWay = await findOverlaps(tx, userId, piece);
        others.push(...inTheWay);
        free.push(...(await takeFreeTime(tx, piece, inTheWay)));
      }
      // Time that timers have measured counts already. For what was entered by hand the student has to decide.
      if (isByHand(row) ? others.length : !free.length && others.some(isByHand)) throw overlap(row.source);
      const isTimed = !isByHand(row) && now.getTime() - end <= LATEST_TIMED_MS;
      if (free.length) parts = await insertParts(tx, row, free, isTimed);
    }
    const durationMinutes = parts.reduce((sum, part) => sum + part.durationMinutes, 0);
    return { days: parts.map(({ date }) => date), result: { id, durationMinutes } };
  });
}

type NewRow = ReturnType<typeof toRow> & {
  id: string;
  userId: string;
  source: number;
  partOf: string | null;
};

/** Study that has a pause there makes room. */
async function takeFreeTime(tx: Query, piece: TimedPart, others: readonly StoredRow[]): Promise<TimedPart[]> {
  const free = freeParts(
    piece,
    others.flatMap(other => toPart(other).runs),
  );
  for (const other of others) {
    const rest = cutAround(toPart(other), free);
    if (rest.length === 1 && rest[0]!.start === +other.startedAt && rest[0]!.end === +other.endedAt) continue;
    await tx`delete from study.activities where id = ${other.id}`;
    await insertParts(tx, other, rest, other.timedFrom !== null);
  }
  return free;
}

const toPart = ({
  startedAt,
  endedAt,
  durationMinutes,
  runs,
}: Pick<StoredRow, 'startedAt' | 'endedAt' | 'durationMinutes' | 'runs'>) =>
  timedPart({ start: startedAt.getTime(), end: endedAt.getTime() }, durationMinutes, runs);

function insertParts(
  tx: Query,
  row: NewRow,
  parts: readonly TimedPart[],
  isTimed: boolean,
): Promise<StoredRow[]> {
  const rows = parts.map((part, i) => {
    const [startedAt, endedAt] = [new Date(part.start), new Date(part.end)];
    return {
      ...(i ? laterPart(row) : row),
      date: tehranDayKey(startedAt),
      startedAt,
      endedAt,
      durationMinutes: part.minutes,
      runs: isPaused(part) ? tx.json(part.runs) : null,
      timedFrom: isTimed ? startedAt : null,
      timedUntil: isTimed ? endedAt : null,
      timedMinutes: isTimed ? part.minutes : null,
    };
  });
  return tx`insert into study.activities ${tx(rows)} returning *`;
}

/**
 * What was told of a stretch stays with its first part, but for the subject and the kind of study. By hand the parts
 * are entries of two days, each with a life of its own.
 */
function laterPart(row: NewRow): NewRow {
  const ids = isByHand(row)
    ? { id: nextDayId(row.id), partOf: null }
    : { id: randomUUID(), partOf: row.partOf ?? row.id };
  return { ...row, ...ids, notes: null, totalTests: null, correctTests: null };
}

const isByHand = ({ source }: { source?: number | undefined }) => source !== ActivitySource.Timer;

/** The same each time, so that an edit that is sent again finds the entry of the next day. */
const nextDayId = (id: string) =>
  createHash('md5')
    .update(id)
    .digest('hex')
    .replace(/(.{8})(.{4}).(.{3}).(.{3})/, '$1-$2-8$3-8$4-'); // a version 8

/** One that the student has moved away from midnight is an entry like any other. */
async function findNextDayId(tx: Query, id: string, midnight: Date): Promise<string> {
  const nextId = nextDayId(id);
  const [moved] = await tx`select from study.activities where id = ${nextId} and started_at <> ${midnight}`;
  return moved ? findNextDayId(tx, nextId, midnight) : nextId;
}

const rangeOf = ({ start, end }: ActivityPiece): TimerRun => ({ start: start.getTime(), end: end.getTime() });

/**
 * Replaces the whole entry, but for its source. What a timer measured stays so only where the new times still hold
 * it: an edit never adds XP, to the entry or to another day. What goes on after midnight is the next day's entry.
 */
export async function replaceActivity(sql: Sql, { userId, id }: OwnedId, activity: NewActivity, now: Date) {
  const row = toRow(activity, now);
  const [first, next] = splitBlockByDay({
    start: activity.startedAt,
    end: activity.endedAt,
    minutes: activity.durationMinutes,
  });
  const [startedAt, endedAt, durationMinutes] = [first!.start, first!.end, first!.minutes];
  await changeStudy(sql, userId, now, async tx => {
    const [old] = await tx<{ date: string }[]>`
      select date from study.activities where id = ${id} and user_id = ${userId}`;
    if (!old) throw new Refusal(404, 'Study.ActivityNotFound', 'این فعالیت پیدا نشد. شاید پاک شده باشد.');
    const pieces = next ? [first!, next] : [first!];
    const later = next && {
      ...laterPart({ ...row, id, userId, partOf: null, source: ActivitySource.Manual }),
      id: await findNextDayId(tx, id, next.start),
    };
    const own = [id, later?.id];
    for (const piece of pieces) {
      const others = await findOverlaps(tx, userId, rangeOf(piece));
      if (others.some(other => !own.includes(other.id))) throw overlap(ActivitySource.Manual);
    }
    await tx`
      update study.activities
      set ${tx({ ...row, date: first!.date, startedAt, endedAt, durationMinutes })},
          runs = case when (started_at, ended_at) = (${startedAt}, ${endedAt}) then runs end,
          (timed_from, timed_until, timed_minutes) = (
            select since, until, least(timed_minutes, ${durationMinutes}, ceil(extract(epoch from until - since) / 60))
            from (select greatest(timed_from, ${startedAt}) as since, least(timed_until, ${endedAt}) as until) still
            where timed_from is not null and since < until
          )
      where id = ${id}`;
    if (later) {
      await tx`delete from study.activities where id = ${later.id}`;
      await insertParts(tx, later, [timedPart(rangeOf(next), next.minutes, null)], false);
    }
    return { days: [old.date, ...pieces.map(({ date }) => date)], result: undefined };
  });
}

/** What is gone already stays gone: the answer to an earlier request may have been lost. */
export async function deleteActivity(sql: Sql, { userId, id }: OwnedId, now: Date) {
  await changeStudy(sql, userId, now, async tx => {
    const deleted = await tx<{ date: string }[]>`
      delete from study.activities where (id = ${id} or part_of = ${id}) and user_id = ${userId} returning date`;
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

function refuseImpossible(activity: NewActivity, now: Date) {
  const { startedAt, endedAt, date, durationMinutes } = activity;
  const length = endedAt.getTime() - startedAt.getTime();
  const lasted = durationMinutes * MINUTE_MS;
  const problems: [boolean, string, string][] = [
    [length <= 0, 'endedAt', 'پایان باید بعد از شروع باشد.'],
    [
      isByHand(activity) && startedAt > now,
      'endedAt',
      'این زمان هنوز نرسیده است. اگر دیروز بوده، «دیروز» را انتخاب کن.',
    ],
    [
      endedAt.getTime() > now.getTime() + MINUTE_MS,
      'endedAt',
      'پایان این بازه هنوز نرسیده است. ساعت دستگاهت را بررسی کن.',
    ],
    [date !== tehranDayKey(startedAt), 'date', 'تاریخ با ساعت شروع یکی نیست.'],
    [length > (isByHand(activity) ? DAY_MS : LONGEST_MS), 'endedAt', 'این بازه بیش از اندازه بلند است.'],
    // Half a minute counts as one, and a day's few seconds may have gone to the day beside it.
    [lasted > length + 2 * MINUTE_MS, 'durationMinutes', 'مدت از فاصله‌ی شروع تا پایان بیشتر است.'],
  ];
  const problem = problems.find(([found]) => found);
  if (!problem) return;
  const [, field, message] = problem;
  throw new Refusal(422, 'Study.InvalidRange', 'بازه‌ی زمانی درست نیست.', [{ field, message }]);
}

interface StoredRow extends NewRow {
  runs?: TimerRun[] | null | undefined;
  timedFrom: Date | null;
}

function findOverlaps(tx: Query, userId: string, { start, end }: TimerRun): Promise<StoredRow[]> {
  return tx<StoredRow[]>`
    select * from study.activities
    where user_id = ${userId} and date = ${tehranDayKey(new Date(start))}
      and started_at < ${new Date(end)} and ended_at > ${new Date(start)}`;
}

function overlap(source: number) {
  const wayOut =
    source === ActivitySource.Timer
      ? 'اگر لازم نیست ثبت شود، «ثبت نکن» را بزنید.'
      : 'ساعت شروع یا پایان را تغییر بده.';
  return new Refusal(409, 'Study.Overlap', `این بازه با فعالیت دیگری هم‌پوشانی دارد. ${wayOut}`);
}
