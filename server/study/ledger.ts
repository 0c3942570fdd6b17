import { toPersianDigits } from '#contract/rules/digits';
import { levelOf } from '#contract/rules/level';
import {
  DAY_MS,
  MINUTE_MS,
  tehranDayKey,
  tehranDayKeyPlus,
  tehranDayStart,
} from '#contract/rules/tehran-day';
import { lengthOf, runsWithin } from '#contract/rules/timer-runs';
import { whenStored } from '../core/answer-once';
import type { Query, Sql } from '../core/database';
import { logError } from '../core/log';
import { Refusal } from '../core/refusal';
import { notify } from '../notifications/notify';
import { countOnce, type Stretch } from './count-once';
import { limitEarning, type UnbrokenStudy } from './earning-limits';
import { sumPeriods } from './standings';

export interface Totals {
  xp: number;
  minutes: number;
  /** Study days in a row, up to the last one. */
  streak: number;
  lastDay: string | null;
}

type StudyListener = (sql: Sql, userId: string) => Promise<void>;
const listeners = new Set<StudyListener>();

/**
 * Calls this after a student has studied more, when that is stored: whoever changes the study of two students in
 * one transaction may wait for somebody who waits for them. Returns what ends it.
 */
export function whenStudied(listener: StudyListener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/**
 * Changes a student's study in one transaction, one change after the other, and brings the figures of the days
 * that `change` names up to date. `finish` is told the XP that came of it. Returns the result of `change`.
 */
export async function changeStudy<T>(
  sql: Sql,
  userId: string,
  now: Date,
  change: (tx: Query) => Promise<{ days: string[]; result: T }>,
  finish?: (tx: Query, xp: number) => Promise<unknown>,
): Promise<T> {
  const { hasStudied, result } = await sql.begin(async tx => {
    const before = await lockTotals(tx, userId);
    const { days: changed, result } = await change(tx);
    const days = await recountAll(tx, userId, changed, now);
    const after = days.length ? await sumUp(tx, userId, days) : before;
    await notifyOfNewLevel(tx, userId, before, after);
    await finish?.(tx, after.xp - before.xp);
    return { hasStudied: after.minutes > before.minutes, result };
  });
  // The study is stored, whatever becomes of what follows from it.
  await whenStored(async () => {
    for (const listener of hasStudied ? listeners : []) {
      await listener(sql, userId).catch(error => logError('What follows from study was not done.', error));
    }
  });
  return result;
}

/** XP for something else than study, once for each reason. Returns whether it was given now. */
export async function giveXp(tx: Query, userId: string, xp: number, reason: string, now: Date) {
  const before = await lockTotals(tx, userId);
  const { count } = await tx`
    insert into study.bonuses (user_id, reason, xp) values (${userId}, ${reason}, ${xp}) on conflict do nothing`;
  if (count === 0) return false;
  const day = tehranDayKey(now);
  await tx`
    insert into study.days (user_id, day, bonus_xp) values (${userId}, ${day}, ${xp})
    on conflict (user_id, day) do update set bonus_xp = days.bonus_xp + excluded.bonus_xp`;
  await notifyOfNewLevel(tx, userId, before, await sumUp(tx, userId, [day]));
  return true;
}

async function notifyOfNewLevel(tx: Query, userId: string, before: Totals, after: Totals) {
  const { level } = levelOf(after.xp);
  if (level <= levelOf(before.xp).level) return;
  await notify(tx, userId, {
    type: 'level.up',
    title: `به سطح ${toPersianDigits(level)} رسیدی`,
    body: 'نتیجه‌ی درس خواندنت را ببین.',
    actionUrl: '/profile',
  });
}

async function lockTotals(tx: Query, userId: string): Promise<Totals> {
  await tx`
    insert into study.totals (user_id, is_ranked)
    select id, study.is_ranked(users) from identity.users where id = ${userId}
    on conflict do nothing`;
  const [totals] = await tx<[Totals]>`
    select xp, minutes, streak, last_day from study.totals where user_id = ${userId} for update`;
  return totals;
}

interface Entry {
  id: string;
  timed: boolean;
  subjectName: string | null;
  startedAt: Date;
  endedAt: Date;
  /** Null for all the time in between. */
  minutes: number | null;
}

/** A day also counts anew when the study before it changes that it goes on with. Returns all that were counted. */
async function recountAll(tx: Query, userId: string, changed: string[], now: Date): Promise<string[]> {
  const left = [...new Set(changed)].sort();
  const counted: string[] = [];
  for (let day = left.shift(); day; day = left.shift()) {
    counted.push(day);
    const next = tehranDayKeyPlus(tehranDayStart(day), 1);
    const isRunNew = await recount(tx, userId, day, now);
    if (!isRunNew || left[0] === next) continue;
    const { count } = await tx`select from study.days where user_id = ${userId} and day = ${next}`;
    if (count) left.unshift(next);
  }
  return counted;
}

/** Of a day: far more than anybody studies, and all of them are counted anew with each change. */
const MAX_ENTRIES = 500;
/** Entries have whole minutes, and may be a little longer than their time. In seconds, for all of a day. */
const MAX_ROUNDING = 15 * 60;

const noRun: UnbrokenStudy = { seconds: 0, until: null };

/** Where times meet, the timer's activities come first, as they know their subject, and entries by hand last. */
const listEntries = (
  tx: Query,
  { userId, day, start, end }: { userId: string; day: string; start: Date; end: Date },
) => tx<Entry[]>`
    select id, true as timed, subject_name, timed_from as started_at, timed_until as ended_at,
           timed_minutes as minutes, 1 as turn
    from study.activities where user_id = ${userId} and date = ${day} and timed_from is not null
    union all
    select id, false, subject_name, started_at, ended_at, duration_minutes, 3
    from study.activities
    where user_id = ${userId} and date = ${day}
      and (started_at, ended_at, duration_minutes) is distinct from (timed_from, timed_until, timed_minutes)
    union all
    select id, true, subject_name, greatest(started_at, ${start}), least(studied_until, ${end}), null, 2
    from study.sessions
    where user_id = ${userId} and studied_until > ${start} and started_at < ${end} and duration_seconds > 0
    order by turn, started_at`;

/** Returns whether the study without a rest at the end of the day has changed. */
async function recount(tx: Query, userId: string, day: string, now: Date): Promise<boolean> {
  const start = tehranDayStart(day);
  const end = new Date(start.getTime() + DAY_MS);
  const entries = await listEntries(tx, { userId, day, start, end });
  if (entries.length > MAX_ENTRIES) {
    throw new Refusal(409, 'Study.DayFull', 'برای این روز بیش از اندازه مطالعه ثبت شده است.');
  }
  const stretches = entries.map(toStretch);
  const counted = countOnce(stretches);
  const untilNow = { start: start.getTime(), end: Math.min(end.getTime(), now.getTime()) };
  // In whole minutes, as what ends just now may have been rounded up.
  const passed = Math.ceil((untilNow.end - untilNow.start) / MINUTE_MS) * 60;
  let left = Math.max(0, Math.min(passed, lengthOf(runsWithin(stretches, untilNow)) / 1000 + MAX_ROUNDING));
  const rows = entries
    .map(({ id, timed, subjectName, startedAt, endedAt }, i) => {
      const seconds = Math.min(counted[i]!, Math.floor(left));
      left -= seconds;
      return { userId, day, entryId: id, timed, subjectName, startedAt, endedAt, seconds, unearned: 0 };
    })
    .filter(row => row.seconds > 0);

  const [timed, manual] = [rows.filter(row => row.timed), rows.filter(row => !row.timed)];
  timed.sort((a, b) => a.startedAt.getTime() - b.startedAt.getTime());
  const dayBefore = tehranDayKeyPlus(start, -1);
  const runs = await tx<(UnbrokenStudy & { day: string })[]>`
    select day, run_seconds as seconds, run_until as until from study.days
    where user_id = ${userId} and day in (${dayBefore}, ${day})`;
  const runOf = (asked: string) => runs.find(each => each.day === asked) ?? noRun;
  const oldRun = runOf(day);
  const { unearned, run } = limitEarning(timed, runOf(dayBefore));
  timed.forEach((row, i) => (row.unearned = unearned[i]!));

  await tx`delete from study.ledger where user_id = ${userId} and day = ${day}`;
  if (rows.length) await tx`insert into study.ledger ${tx(rows)}`;
  const isTimed = new Set(timed.map(({ entryId }) => entryId));
  const sums = {
    timedSeconds: total(timed),
    unearnedSeconds: unearned.reduce((sum, seconds) => sum + seconds, 0),
    runSeconds: run.seconds,
    runUntil: run.until,
    timedEntries: timed.length,
    manualSeconds: total(manual),
    manualEntries: manual.filter(({ entryId }) => !isTimed.has(entryId)).length,
  };
  await tx`
    insert into study.days ${tx({ userId, day, ...sums })}
    on conflict (user_id, day) do update set ${tx(sums)}`;
  return run.seconds !== oldRun.seconds || run.until?.getTime() !== oldRun.until?.getTime();
}

const total = (rows: { seconds: number }[]) => rows.reduce((sum, { seconds }) => sum + seconds, 0);

/** Half a minute may count as one, so at most twice the time in between counts. */
function toStretch({ startedAt, endedAt, minutes }: Entry): Stretch {
  const [start, end] = [startedAt.getTime(), endedAt.getTime()];
  const length = (end - start) / 1000;
  return { start, end, seconds: minutes === null ? length : Math.min(minutes * 60, 2 * length) };
}

/** After a change of these days. */
async function sumUp(tx: Query, userId: string, days: string[]): Promise<Totals> {
  await sumPeriods(tx, userId, days);
  const [totals] = await tx<[Totals]>`
    with studied as (
      select day, day + row_number() over (order by day desc)::int as run -- the same for days in a row
      from study.days where user_id = ${userId} and minutes > 0
    )
    update study.totals
    set (xp, minutes) = (
          select coalesce(sum(xp), 0), coalesce(sum(minutes), 0) from study.days where user_id = ${userId}
        ),
        last_day = (select max(day) from studied),
        streak = (select count(*) from studied where run = (select max(day) + 1 from studied))
    where user_id = ${userId}
    returning xp, minutes, streak, last_day`;
  return totals;
}
