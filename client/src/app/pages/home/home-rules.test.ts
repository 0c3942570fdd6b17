/*
 * Checks the pure rules behind the home page: how today's rows are merged, how a row gets its
 * initial, bar and colour, and how far the goal is reached. Two small factories build sessions and
 * activities with sensible defaults, and each case overrides just what it is about. No component
 * is rendered.
 */
import { expect, it } from 'vitest';
import type { Activity, StudySession } from '#contract/study';
import { goalPercent } from './study-summary-card/study-summary-card';
import { initialOf, shareOf, subjectTint } from './today-sessions/row-look';
import { mergeToday } from './today-sessions/today-rows';

/**
 * 1530 seconds are 25.5 minutes, so the default also shows that the half minute is dropped.
 */
const session = (id: string, startedAt: string, more: Partial<StudySession> = {}): StudySession => ({
  id,
  startedAt,
  subjectName: 'فیزیک',
  durationSeconds: 1530,
  xpEarned: 25,
  ...more,
});
const activity = (id: string, more: Partial<Activity> = {}): Activity => ({
  id,
  activityType: 'review',
  durationMinutes: 20,
  date: '2026-03-10',
  ...more,
});

// The Tehran day begins at 20:30 UTC, so a session one second earlier belongs to yesterday and is
// left out. One with an unreadable start has no day and is left out too.
it('puts the sessions of the Tehran day and the activities in one list, the newest first', () => {
  const now = new Date('2026-03-10T12:00Z');
  const rows = mergeToday(
    [
      session('noon', '2026-03-10T09:00Z'),
      session('after midnight', '2026-03-09T20:30Z', { durationSeconds: 0 }),
      session('before midnight', '2026-03-09T20:29:59Z'),
      session('unreadable', 'noon'),
    ],
    [
      activity('whenever', { subjectName: 'زبان' }),
      activity('noon too', { startedAt: '2026-03-10T09:00Z' }),
      activity('morning', { startedAt: '2026-03-10T05:00Z', subjectName: '' }),
    ],
    now,
  );
  // Equal starts keep their order, sessions before activities. An empty subject stays empty, since
  // just a missing one falls back to the activity's label. With no start, a row sorts as 0 and
  // comes last.
  expect(rows.map(({ id, title, duration, manual }) => [id, title, duration, manual])).toEqual([
    ['noon', 'فیزیک', '۲۵ دقیقه', false],
    ['noon too', 'مرور', '۲۰ دقیقه', true],
    ['morning', '', '۲۰ دقیقه', true],
    ['after midnight', 'فیزیک', '', false],
    ['whenever', 'زبان', '۲۰ دقیقه', true],
  ]);
  expect(rows.at(-1)?.timeLabel).toBe('');
  // Matched by shape alone, because the label follows the clock of the machine that runs the test.
  expect(rows[0]?.timeLabel).toMatch(/^[۰-۹]{2}:[۰-۹]{2}$/);
});

// Leading signs are skipped, unless the title has nothing else: '…!' keeps its '…'. A blank title
// gives the question mark.
it.each([
  [' «ریاضی»', 'ر'],
  ['2 فصل', '۲'],
  ['۳ فصل', '۳'],
  ['…!', '…'],
  ['😀', '😀'],
  ['  ', '؟'],
])('%j begins with %j', (title, initial) => {
  expect(initialOf(title)).toBe(initial);
});

it('measures each bar by the longest of the day, and lets a short one be seen', () => {
  // 5 of 120 would be 0.042, which is lifted to 0.08, while 0 stays 0.
  expect([120, 5, 0].map(minutes => shareOf(minutes, 120))).toEqual([1, 0.08, 0]);
  expect(shareOf(0, 0)).toBe(0);
  expect(subjectTint('ب')).toBe('var(--color-warning)'); // 1576 % 997 % 6 = 3
});

// 59 seconds of 180 minutes are 0.55 %, rounded to 1. A goal of 0 counts as one second, so any
// study fills it and none leaves it at 0.
it.each([
  [59, 180, 1],
  [5400, 180, 50],
  [3 * 3600, 120, 100],
  [1, 0, 100],
  [0, 0, 0],
])('%i s of a goal of %i minutes are %i %%', (seconds, goal, percent) => {
  expect(goalPercent(seconds, goal)).toBe(percent);
});
