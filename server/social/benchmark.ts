// Measures that search, explore and a list of followers hardly depend on how many users there are.
import { startBenchmark } from '../test/benchmark';

/**
 * The limit for each measurement at 100,000 users divided by the same one at 1,000.
 */
const MAX_TIMES_SLOWER = 3;

const { sql, now, userId, request, measure, end } = await startBenchmark();

/** Everybody follows the student, in whose name one in ten is called. */
async function addUsers(count: number) {
  // The username hashes `n` together with `count`, so the second call doesn't repeat the names of
  // the first: for `n` = 1 the inputs are `11000` and `199000`.
  await sql`
    with added as (
      insert into identity.users (phone, first_name, last_name, username, grade, field, created_at)
      select gen_random_uuid(), (array['سارا','رضا','علی','مینا','محمدرضا','زهرا','امیر','نگار','حسین','مریم'])[n % 10 + 1],
        (array['کریمی','احمدی','محمدی','رضایی','حسینی','موسوی','نادری'])[n % 7 + 1],
        'user_' || substr(md5(n::text || ${count}::text), 1, 12),
        (array['دهم','یازدهم','دوازدهم'])[n % 3 + 1], (array['ریاضی','تجربی'])[n % 2 + 1],
        ${now}::timestamptz - n * interval '1 minute'
      from generate_series(1, ${count}::int) n returning id
    )
    insert into profile.follows (follower_id, followed_id, accepted, created_at)
    select id, ${userId}, true, ${now}::timestamptz - random() * interval '1 year' from added`;
  // Renews the planner's statistics, so that queries are planned for the new number of rows.
  await sql`vacuum analyze`;
}

/**
 * Returns a function, so nothing is sent until it is called.
 */
const search = (q: string) => () =>
  request('GET', `/identity/users/search?q=${encodeURIComponent(q)}&page=1&pageSize=20`);
/**
 * Measures one after the other, so the requests of one don't slow down another. The fixed order
 * lets the two runs be compared by index.
 */
const measureAll = async () => [
  await measure('a common name', search('سارا')),
  await measure('a rare name', search('user 1f')),
  await measure('explore', () => request('GET', '/identity/users/explore?page=1&pageSize=20')),
  await measure('explore a grade', () =>
    request('GET', `/identity/users/explore?page=3&pageSize=20&grade=${encodeURIComponent('دهم')}`),
  ),
  await measure('followers', () => request('GET', `/identity/users/${userId}/followers?page=1&pageSize=50`)),
];

await addUsers(1000);
console.log('1,000 users:');
const few = await measureAll();
// These join the first 1,000, which makes 100,000.
await addUsers(99_000);
console.log('100,000 users:');
const many = await measureAll();
/**
 * From 4 to 12 is a ratio of 3 and passes; from 4 to 13 is 3.25 and fails the whole run.
 */
const passed = many.every((median, i) => median / few[i]! <= MAX_TIMES_SLOWER);
console.log(passed ? 'Passed.' : `More than ${MAX_TIMES_SLOWER} times slower.`);
await end(passed);
