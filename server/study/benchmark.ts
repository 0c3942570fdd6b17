// Measures how fast the server answers a student who has logged 100,000 activities in three years.
import { DAY_MS, tehranDayKey, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import { startBenchmark } from '../test/benchmark';
import { changeStudy } from './ledger';

const DAYS = 1095;
/**
 * 1095 days of 92 make 100,740 activities. The last slot of a day, 91, runs from 22:45 to 22:55,
 * so none crosses midnight.
 */
const A_DAY = 92;
const LIMIT_MS = 20;

const { sql, now, userId, request, measure, end } = await startBenchmark();
/**
 * From yesterday backwards, which leaves today empty.
 */
const days = Array.from({ length: DAYS }, (_, i) => tehranDayKeyPlus(now, -1 - i));
await changeStudy(sql, userId, now, async tx => {
  // Ten minutes in every fifteen, so no two overlap, with sources 0 and 1 in turn.
  await tx`
    insert into study.activities
      (user_id, subject_name, activity_type, duration_minutes, date, started_at, ended_at, source)
    select ${userId}, 'ریاضی', 'learning', 10, day,
           (day || 'T00:00+03:30')::timestamptz + slot * interval '15 minutes',
           (day || 'T00:10+03:30')::timestamptz + slot * interval '15 minutes', slot % 2
    from unnest(${days}::text[]::date[]) day, generate_series(0, ${A_DAY - 1}) slot`;
  // Gives the rows of source 1 the timed columns that `insertParts` fills for timed study: the
  // whole stretch and all its minutes.
  await tx`
    update study.activities
    set timed_from = started_at, timed_until = ended_at, timed_minutes = duration_minutes where source = 1`;
  return { days, result: undefined };
});
// Refreshes the planner's statistics after the bulk insert, or queries might be planned for a far
// smaller table.
await sql`analyze`;

/**
 * The day before yesterday, which holds all 92 entries.
 */
const day = days[1]!;
const [year = '', month = ''] = day.split('-');
const medians = [
  await measure('totals of today', () => request('GET', '/study/stats/today')),
  await measure('progress', () => request('GET', '/gamification/progress')),
  await measure('a month', () => request('GET', `/study/calendar?year=${year}&month=${month}`)),
  await measure('analytics', () => request('GET', '/analytics/stats')),
  await measure('a year of days', () => request('GET', '/analytics/heatmap')),
  await measure('a year of weeks', () => request('GET', '/analytics/weekly-trend?weeks=52')),
  await measure('a year of subjects', () => request('GET', '/analytics/subject-breakdown?days=365')),
  await measure('rhythm of 90 days', () => request('GET', '/analytics/rhythm?days=90')),
  await measure('a day', () => request('GET', `/study/activities?date=${day}`)),
  await measure('logging an activity', run => {
    // 1104 days back, beyond the oldest stored day, so nothing is in the way. Each run starts five
    // minutes after the one before: run 2 takes 00:10 to 00:15. On the same time they would
    // overlap and be refused.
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
  }),
];
// One slow median is enough to miss the limit; a fast one doesn't make up for it.
await end(medians.every(median => median <= LIMIT_MS));
