// Measures how long the board takes in the middle of 100,000 ranked students, against the totals of today.
import { startBenchmark } from '../test/benchmark';
import { daysOf } from '../study/standings';

const STUDENTS = 100_000;
const OWN_RANK = 60_000;
const MAX_TIMES_SLOWER = 20;

const { sql, now, userId, request, measure, end } = await startBenchmark();
await sql`
  insert into identity.users (phone, first_name, last_name, status)
  select gen_random_uuid(), 'رضا', 'کریمی', 1 from generate_series(1, ${STUDENTS}::int)`;
// Both tables are filled from one numbering, so a student has the same xp in the totals and in the
// week. The viewer gets 100,000 - 60,000 = 40,000 xp while the others' numbers run up to about
// 100,000, which leaves some 60,000 students ahead.
await sql`
  with scored as (
    select id, case when id = ${userId} then ${STUDENTS - OWN_RANK}::int else row_number() over (order by id) end as xp
    from identity.users
  ), added as (
    insert into study.totals (user_id, xp, minutes, is_ranked) select id, xp, xp, true from scored
  )
  insert into study.periods (user_id, kind, start, xp, minutes, is_ranked)
  select id, 'week', ${daysOf('week', now).from}, xp, xp, true from scored`;
// After so many inserts the planner needs fresh statistics, or the timings could come from badly
// chosen plans.
await sql`vacuum analyze`;

const board = (period: string) => () =>
  request('GET', `/leaderboard/users/window?period=${period}&metric=xp&top=15&above=3&below=2`);
const today = await measure('totals of today', () => request('GET', '/study/stats/today'));
const boards = [
  await measure('the board of the week', board('week')),
  await measure('the board of all time', board('all')),
  await measure('the own rank', () => request('GET', '/leaderboard/my-rank')),
];
/**
 * One slow board fails the run: if today's totals take 2 ms, each may take up to 40 ms.
 */
const passed = boards.every(median => median / today <= MAX_TIMES_SLOWER);
console.log(passed ? 'Passed.' : `More than ${MAX_TIMES_SLOWER} times slower.`);
await end(passed);
