import { jalaliMonthRange, jalaliOfDayKey } from '#contract/rules/jalali';
import {
  tehranDayKey,
  tehranDayKeyPlus,
  tehranDayStart,
  tehranWeekStartKey,
} from '#contract/rules/tehran-day';
import { AccountStatus } from '#contract/rules/user';
import type { Query } from '../core/database';

/** The current week from Saturday on, the current Jalali month, or all time. */
export type Period = 'week' | 'month' | 'all';

export interface Standing {
  userId: string;
  /** From 1 on, without gaps or ties: with equal XP, the order of the ids decides. */
  rank: number;
  xp: number;
  minutes: number;
}

/** The first and the last day of the week or month that holds a day. */
function rangeOf(kind: 'week' | 'month', day: string) {
  if (kind === 'month') return jalaliMonthRange(jalaliOfDayKey(day));
  const from = tehranWeekStartKey(tehranDayStart(day));
  return { from, to: tehranDayKeyPlus(tehranDayStart(from), 6) };
}

/** The first and the last day of a period at this moment. */
export const daysOf = (period: Period, now: Date) =>
  period === 'all' ? { from: '2000-01-01', to: tehranDayKey(now) } : rangeOf(period, tehranDayKey(now));

/** Brings the weeks and months up to date that hold these days of a student. */
export async function sumPeriods(tx: Query, userId: string, days: string[]) {
  const periods = days.flatMap(day =>
    (['week', 'month'] as const).map(kind => ({ kind, ...rangeOf(kind, day) })),
  );
  const distinct = [...new Map(periods.map(period => [period.kind + period.from, period])).values()];
  await tx`
    insert into study.periods (user_id, kind, start, xp, minutes, is_ranked)
    select ${userId}, kind, since, coalesce(sum(xp), 0), coalesce(sum(minutes), 0),
           (select is_ranked from study.totals where user_id = ${userId})
    from unnest(
      ${distinct.map(({ kind }) => kind)}::text[],
      ${distinct.map(({ from }) => from)}::text[]::date[],
      ${distinct.map(({ to }) => to)}::text[]::date[]
    ) period (kind, since, until)
    left join study.days on user_id = ${userId} and day between since and until
    group by kind, since
    on conflict (user_id, kind, start) do update set xp = excluded.xp, minutes = excluded.minutes`;
}

/** All who have XP. Others see only those of them who are ranked: whose figures everybody may see. */
function scores(sql: Query, period: Period, now: Date) {
  return period === 'all'
    ? sql`(select user_id, xp, minutes, is_ranked from study.totals where xp > 0) scores`
    : sql`(
        select user_id, xp, minutes, is_ranked from study.periods
        where kind = ${period} and start = ${daysOf(period, now).from} and xp > 0
      ) scores`;
}

/** A student's own place, which whoever hides their figures has too. */
export async function findStanding(
  sql: Query,
  userId: string,
  period: Period,
  now: Date,
): Promise<Standing | null> {
  const [own] = await sql<[Standing?]>`
    select user_id, xp, minutes, (
      select count(*) + 1 from ${scores(sql, period, now)}
      where is_ranked and (xp, user_id) > (own.xp, own.user_id)
    ) as rank
    from (select * from ${scores(sql, period, now)} where user_id = ${userId}) own`;
  return own ?? null;
}

export async function findRank(sql: Query, userId: string, period: Period, now: Date) {
  return (await findStanding(sql, userId, period, now))?.rank ?? null;
}

/** The first ranks, as the viewer sees them: with the viewer in any case. */
export async function listTop(
  sql: Query,
  viewerId: string,
  period: Period,
  limit: number,
  now: Date,
): Promise<Standing[]> {
  const rows = await sql<Omit<Standing, 'rank'>[]>`
    select user_id, xp, minutes from ${scores(sql, period, now)} where is_ranked or user_id = ${viewerId}
    order by xp desc, user_id desc limit ${limit}`;
  return rows.map((row, i) => ({ rank: i + 1, ...row }));
}

/** The first students and the rank that each of them sees. */
export const listOwnRanks = (sql: Query, period: Period, limit: number, now: Date) =>
  sql<Pick<Standing, 'userId' | 'rank'>[]>`
    select user_id, 1 + count(*) filter (where is_ranked) over (
      order by xp desc, user_id desc rows between unbounded preceding and 1 preceding
    ) as rank
    from ${scores(sql, period, now)} join identity.users on id = user_id and status = ${AccountStatus.Active}
    order by xp desc, user_id desc limit ${limit}`;

/** A student with so many others right above and below. */
export async function listAround(
  sql: Query,
  own: Standing,
  period: Period,
  { above, below }: { above: number; below: number },
  now: Date,
): Promise<Standing[]> {
  const [better, worse] = await Promise.all([
    sql<Omit<Standing, 'rank'>[]>`
      select user_id, xp, minutes from ${scores(sql, period, now)}
      where is_ranked and (xp, user_id) > (${own.xp}, ${own.userId}::uuid) order by xp, user_id limit ${above}`,
    sql<Omit<Standing, 'rank'>[]>`
      select user_id, xp, minutes from ${scores(sql, period, now)}
      where is_ranked and (xp, user_id) < (${own.xp}, ${own.userId}::uuid) order by xp desc, user_id desc limit ${below}`,
  ]);
  return [
    ...better.map((row, i) => ({ rank: own.rank - 1 - i, ...row })).reverse(),
    own,
    ...worse.map((row, i) => ({ rank: own.rank + 1 + i, ...row })),
  ];
}
