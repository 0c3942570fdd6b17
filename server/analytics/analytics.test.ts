/*
 * Tests the analytics addresses through a running server, with study entered the way a client
 * enters it. Each test begins with a fresh student and a clock that stands still at a known noon,
 * so that days, weeks and streaks come out the same on every run. The expected figures are
 * reckoned by hand from the study listed at the top of each test. Times are written as Tehran's,
 * since a day begins at midnight there.
 */
import { expect, test } from 'vitest';
import type {
  AnalyticsStats,
  HeatmapEntry,
  RhythmBucket,
  SubjectBreakdownEntry,
  WeeklyTrendEntry,
} from '#contract/analytics';
import type { GamificationProgress } from '#contract/gamification';
import { ActivitySource } from '#contract/rules/activity';
import type { TodayStats } from '#contract/study';
import { startServer } from '../test/server';

/**
 * Takes a time without a zone. Tehran is at +03:30 all year on the dates used here, so
 * '2026-03-11T00:15' is 20:45 UTC of the day before.
 */
const tehran = (time: string) => new Date(`${time}+03:30`);

interface Study {
  from: string;
  to: string;
  subject?: string;
  byHand?: boolean;
}

/** A student at noon of Wednesday, 20 Esfand 1404, who has studied this before. */
async function startWith(...studies: Study[]) {
  // An object and not a plain string, because the server reads it anew at each call: a test that
  // sets clock.time moves the server's time too.
  const clock = { time: '2026-03-11T12:00' };
  const server = await startServer(undefined, () => tehran(clock.time));
  const sara = await server.signUp();
  for (const { from, to, subject, byHand } of studies) {
    // The length is reckoned from these two, so 09:00 to 10:30 is sent as 90 minutes. The date is
    // that of the start; an entry across midnight needs a real session instead.
    const [startedAt, endedAt] = [tehran(from), tehran(to)];
    const reply = await sara.post('/study/activities', {
      activityType: 'learning',
      ...(subject && { subjectName: subject }),
      durationMinutes: (endedAt.getTime() - startedAt.getTime()) / 60_000,
      date: from.slice(0, 10),
      startedAt,
      endedAt,
      source: byHand ? ActivitySource.Manual : ActivitySource.Timer,
    });
    // A refused entry fails here, and not later as a puzzling difference in the figures.
    expect(reply.success).toBe(true);
  }
  return { ...server, sara, clock };
}

test('gives the same minutes, XP and streak as home, also for a session across midnight', async () => {
  const { sara, clock } = await startWith(
    { from: '2026-03-08T09:00', to: '2026-03-08T10:00', byHand: true },
    { from: '2026-03-09T09:00', to: '2026-03-09T10:30' },
    { from: '2026-03-10T09:00', to: '2026-03-10T09:20', byHand: true },
  );
  // The session runs from 23:40 to 00:15, which gives 20 minutes to 10 March and 15 to 11 March.
  // The clock has to move before each of the two calls, as the server takes both times from it.
  clock.time = '2026-03-10T23:40';
  const { data: session } = await sara.post<{ id: string }>('/study/sessions/start', {});
  clock.time = '2026-03-11T00:15';
  await sara.put(`/study/sessions/${session!.id}/end`, {});

  const [{ data: stats }, { data: today }, { data: progress }] = await Promise.all([
    sara.get<AnalyticsStats>('/analytics/stats'),
    sara.get<TodayStats>('/study/stats/today'),
    sara.get<GamificationProgress>('/gamification/progress'),
  ]);
  // By hand 60 + 20 = 80 minutes, timed 90 + 35 = 125, together 205. Study lies on 8, 9, 10 and 11
  // March, timed study on the last three. Manual study on the 8th and 10th has a gap between, so
  // its streak is 1, and it still holds on the 11th because yesterday counts. XP comes from the
  // timed minutes alone.
  expect(stats).toEqual({
    totalStudyMinutes: 205,
    totalHours: 205 / 60,
    systemHours: 125 / 60,
    manualHours: 80 / 60,
    todayMinutes: 15,
    systemTodayMinutes: 15,
    manualTodayMinutes: 0,
    totalStudyDays: 4,
    totalSessions: 3, // the one across midnight belongs to two days
    manualEntries: 2,
    currentStreak: 4,
    systemStreak: 3,
    manualStreak: 1,
    totalXp: 125,
    systemXp: 125,
    manualXp: 0,
    level: 3,
  });
  // Home counts in seconds, analytics in minutes: 15 minutes are 900 seconds.
  expect(stats!.todayMinutes * 60).toBe(today!.todaySeconds);
  expect(stats).toMatchObject({
    totalXp: progress!.totalXp,
    level: progress!.level,
    currentStreak: progress!.streak,
    totalStudyMinutes: progress!.totalStudyMinutes,
  });

  const { data: days } = await sara.get<HeatmapEntry[]>('/analytics/heatmap?from=2026-03-09&to=2026-03-10');
  // On 10 March the 20 minutes by hand meet the 20 that the session had before midnight. Its other
  // 15 fall outside the range.
  expect(days).toEqual([
    { date: '2026-03-09', minutes: 90, systemMinutes: 90, manualMinutes: 0 },
    { date: '2026-03-10', minutes: 40, systemMinutes: 20, manualMinutes: 20 },
  ]);
});

test('a student without study has zeros, level 1 and empty charts', async () => {
  const { sara } = await startWith();
  const { data: stats } = await sara.get<AnalyticsStats>('/analytics/stats');
  expect(stats).toMatchObject({ totalHours: 0, currentStreak: 0, manualStreak: 0, level: 1 });
  expect((await sara.get('/analytics/subject-breakdown')).data).toEqual([]);
  expect((await sara.get('/analytics/heatmap')).data).toEqual([]);
  const { data: rhythm } = await sara.get<RhythmBucket[]>('/analytics/rhythm');
  // All four parts of the day are there even without study, unlike the heatmap and the breakdown,
  // which come back empty.
  expect(rhythm!.map(({ bucket }) => bucket)).toEqual(['صبح', 'ظهر', 'عصر', 'شب']);
});

test('the trend has every week from Saturday to Friday, and no label twice', async () => {
  const { sara } = await startWith(
    { from: '2026-03-07T00:00', to: '2026-03-07T00:30' }, // Saturday
    { from: '2026-03-06T23:00', to: '2026-03-06T23:20', byHand: true },
  );
  const { data: trend } = await sara.get<WeeklyTrendEntry[]>('/analytics/weekly-trend?weeks=52');
  // A week takes its number from its Friday. The last one ends on 22 Esfand, day 358 of the year,
  // so it is week 52; 51 weeks earlier the Friday is 1 Farvardin, day 1 and week 1.
  expect(new Set(trend!.map(({ weekLabel }) => weekLabel)).size).toBe(52);
  // Half an hour from midnight on Saturday opens week 52, while Friday evening still belongs to
  // week 51. An entry by hand adds minutes but no session.
  expect(trend!.slice(-3)).toEqual([
    { weekLabel: 'هفته 50', minutes: 0, sessions: 0, systemMinutes: 0, manualMinutes: 0 },
    { weekLabel: 'هفته 51', minutes: 20, sessions: 0, systemMinutes: 0, manualMinutes: 20 },
    { weekLabel: 'هفته 52', minutes: 30, sessions: 1, systemMinutes: 30, manualMinutes: 0 },
  ]);
});

test('the rhythm splits study where one part of the day becomes the next', async () => {
  const { sara } = await startWith(
    { from: '2026-03-09T04:40', to: '2026-03-09T05:10' },
    { from: '2026-03-09T10:30', to: '2026-03-09T11:45', byHand: true },
    { from: '2026-03-10T18:50', to: '2026-03-10T19:30' },
    { from: '2026-02-01T12:00', to: '2026-02-01T13:00' }, // too long ago
  );
  // The parts begin at 5, 11, 15 and 19. The first entry gives 20 minutes to the night and 10 to
  // the morning, the second 30 to the morning and 45 to noon, the third 10 to the evening and 30
  // to the night, which makes 50 there.
  expect((await sara.get('/analytics/rhythm?days=30')).data).toEqual([
    { bucket: 'صبح', systemMinutes: 10, manualMinutes: 30 },
    { bucket: 'ظهر', systemMinutes: 0, manualMinutes: 45 },
    { bucket: 'عصر', systemMinutes: 10, manualMinutes: 0 },
    { bucket: 'شب', systemMinutes: 50, manualMinutes: 0 },
  ]);
});

test('the breakdown ranks the subjects, with one name for study without any', async () => {
  const { sara } = await startWith(
    { from: '2026-03-11T08:00', to: '2026-03-11T08:15' },
    { from: '2026-03-10T08:00', to: '2026-03-10T08:15', byHand: true },
    { from: '2026-03-10T09:00', to: '2026-03-10T10:00', subject: 'فیزیک' },
    { from: '2026-03-09T09:00', to: '2026-03-09T09:30', subject: 'المپیاد نجوم' },
  );
  const { data } = await sara.get<SubjectBreakdownEntry[]>('/analytics/subject-breakdown?days=3');
  // The total is 120 minutes, so 60 are 50 percent and 30 are 25. Both entries without a subject
  // add up to one row, and the tie at 30 is settled by name.
  expect(data!.map(({ subjectName, minutes, percentage }) => [subjectName, minutes, percentage])).toEqual([
    ['فیزیک', 60, 50],
    ['المپیاد نجوم', 30, 25],
    ['مطالعه آزاد', 30, 25],
  ]);
  for (const { color } of data!) expect(color).toMatch(/^#[\da-f]{6}$/);
  // One day means today alone, which leaves the 15 minutes of this morning.
  expect((await sara.get('/analytics/subject-breakdown?days=1')).data).toMatchObject([{ minutes: 15 }]);
});

test('shows the heatmap and rhythm of others only as they allow', async () => {
  const { sara, signUp, sql } = await startWith({ from: '2026-03-10T09:00', to: '2026-03-10T10:00' });
  const omid = await signUp('امید');
  const paths = [`/analytics/heatmap/${sara.id}?year=1404`, `/analytics/rhythm/${sara.id}`];
  const show = (flags: object) => sql`update identity.users set ${sql(flags)} where id = ${sara.id}`;
  // Both flags have to be set: either one alone gives 403 for both charts.
  for (const [flags, status] of [
    [{ isPublic: true, showActivity: true }, 200],
    [{ isPublic: true, showActivity: false }, 403],
    [{ isPublic: false, showActivity: true }, 403],
  ] as const) {
    await show(flags);
    for (const path of paths) expect((await omid.get(path)).status).toBe(status);
  }
  expect((await omid.get('/analytics/heatmap/nobody?year=1404')).status).toBe(404);
});

// In turn: a start without an end, a span of a hundred years, a month that does not exist, too
// many weeks, and no days at all.
test.each([
  'heatmap?from=2025-01-01',
  'heatmap?from=1926-01-01&to=2026-01-01',
  'heatmap?from=2026-01-01&to=2026-13-01',
  'weekly-trend?weeks=5000',
  'rhythm?days=0',
])('refuses %s', async path => {
  const { sara } = await startWith();
  const { status, message } = await sara.get(`/analytics/${path}`);
  expect(status).toBe(400);
  // The refusal has to carry Persian text that a student can read.
  expect(message).toMatch(/[آ-ی]/);
});
