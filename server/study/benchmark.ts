// Measures how fast the server answers a student who has logged 100,000 activities in three years.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DAY_MS, tehranDayKey, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import { openDatabase } from '../core/database';
import { AccessTokens } from '../core/tokens';
import { createServer } from '../server';
import { changeStudy } from './ledger';

const DAYS = 1095;
const A_DAY = 92;
const RUNS = 200;
const LIMIT_MS = 20;

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const { sql, close } = await openDatabase(undefined, join(folder, 'postgres'));
const now = new Date();
const server = await createServer({ sql, tokenSecret: 'bench', dataFolder: folder, now: () => now });

const user = { phone: '09120000000', firstName: 'سارا', lastName: 'کریمی', passwordHash: '', status: 1 };
const [{ id: userId }] = await sql<[{ id: string }]>`insert into identity.users ${sql(user)} returning id`;
const days = Array.from({ length: DAYS }, (_, i) => tehranDayKeyPlus(now, -1 - i));
await changeStudy(sql, userId, async tx => {
  await tx`
    insert into study.activities
      (user_id, subject_name, activity_type, duration_minutes, date, started_at, ended_at, source)
    select ${userId}, 'ریاضی', 'learning', 10, day,
           (day || 'T00:00+03:30')::timestamptz + slot * interval '15 minutes',
           (day || 'T00:10+03:30')::timestamptz + slot * interval '15 minutes', slot % 2
    from unnest(${days}::text[]::date[]) day, generate_series(0, ${A_DAY - 1}) slot`;
  return { days, result: undefined };
});
await sql`analyze`;

const headers = { authorization: `Bearer ${new AccessTokens('bench').create({ userId, sessionId: '' })}` };
const request = (method: 'GET' | 'POST', path: string, payload?: object) =>
  server.inject({ method, url: `/api/v1${path}`, headers, ...(payload && { payload }) });

let passed = true;
async function measure(name: string, act: (run: number) => ReturnType<typeof request>) {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now();
    const { statusCode, body } = await act(run);
    times.push(performance.now() - start);
    if (statusCode !== 200) throw new Error(`${name}: ${body}`);
  }
  times.sort((one, other) => one - other);
  const [median, slow] = [times[RUNS >> 1]!, times[Math.floor(RUNS * 0.95)]!];
  passed &&= median <= LIMIT_MS;
  console.log(`${name.padEnd(22)} ${median.toFixed(1).padStart(6)} ms  (one in twenty: ${slow.toFixed(1)})`);
}

const day = days[1]!;
const [year = '', month = ''] = day.split('-');
await measure('totals of today', () => request('GET', '/study/stats/today'));
await measure('progress', () => request('GET', '/gamification/progress'));
await measure('a month', () => request('GET', `/study/calendar?year=${year}&month=${month}`));
await measure('analytics', () => request('GET', '/analytics/stats'));
await measure('a year of days', () => request('GET', '/analytics/heatmap'));
await measure('a year of weeks', () => request('GET', '/analytics/weekly-trend?weeks=52'));
await measure('a year of subjects', () => request('GET', '/analytics/subject-breakdown?days=365'));
await measure('rhythm of 90 days', () => request('GET', '/analytics/rhythm?days=90'));
await measure('a day', () => request('GET', `/study/activities?date=${day}`));
await measure('logging an activity', run => {
  const date = tehranDayKey(new Date(now.getTime() - (DAYS + 9) * DAY_MS));
  const start = tehranDayStart(date).getTime() + run * 300_000;
  return request('POST', '/study/activities', {
    activityType: 'test',
    durationMinutes: 5,
    date,
    startedAt: new Date(start).toISOString(),
    endedAt: new Date(start + 300_000).toISOString(),
    source: 1,
  });
});

await server.close();
await close();
rmSync(folder, { recursive: true });
process.exitCode = passed ? 0 : 1;
