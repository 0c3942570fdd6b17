/*
 * Checks the way from timer readings to the numbers the widget gets, then the limits and the day
 * totals of its payload. The named timer cases pass through readTimer and buildWidgetTimer in
 * turn, while states that contradict themselves go straight to buildWidgetTimer. Expected timers
 * are plain lists, so they depend on the key order of the built object.
 */
import { expect, test } from 'vitest';
import { readTimer } from './read-timer';
import { buildWidgetPayload, weekFrom, type WidgetFigures } from './widget-payload';
import { buildWidgetTimer, type WidgetTimerState } from './widget-timer';

/**
 * Months count from zero, so this is 1 March 2026 on the local clock.
 */
const NOW = new Date(2026, 2, 1, 17, 30).getTime();

/**
 * A pomodoro not yet begun: the seconds left equal the phase total, so it doesn't count as paused
 * midway and the unchanged case gives no timer.
 */
const timers = {
  pomRunning: false,
  pomPhase: 'work' as const,
  pomPhaseTotal: 1500,
  pomSecondsLeft: 1500,
  liveRunning: false,
  liveElapsed: 0,
};
type Timers = Partial<Record<keyof typeof timers, unknown>>;

test.each<[string, Timers, [mode: number, phase: number, startedAt: number, frozen: number, endsAt: number]]>(
  [
    ['nothing', {}, [0, 0, 0, 0, 0]],
    ['work', { pomRunning: true, pomSecondsLeft: 1490 }, [1, 1, NOW - 10_000, 0, NOW + 1_490_000]],
    ['paused work', { pomSecondsLeft: 1490 }, [1, 2, 0, 10, 0]],
    [
      'a break',
      { pomRunning: true, pomPhase: 'shortBreak', pomPhaseTotal: 300, pomSecondsLeft: 120 },
      [1, 3, 0, 0, NOW + 120_000],
    ],
    [
      'a paused break',
      { pomPhase: 'shortBreak', pomPhaseTotal: 300, pomSecondsLeft: 120 },
      [1, 4, 0, 120, 0],
    ],
    ['the stopwatch', { liveRunning: true, liveElapsed: 65 }, [2, 1, NOW - 65_000, 0, 0]],
    ['the paused stopwatch, up to twelve hours', { liveElapsed: 50_000 }, [2, 2, 0, 43_260, 0]],
    [
      'a running pomodoro before the stopwatch',
      { pomRunning: true, pomSecondsLeft: 1490, liveRunning: true, liveElapsed: 65 },
      [1, 1, NOW - 10_000, 0, NOW + 1_490_000],
    ],
    ['the stopwatch before a paused pomodoro', { pomSecondsLeft: 1490, liveElapsed: 65 }, [2, 2, 0, 65, 0]],
  ],
)('tells the widget of %s', (_, changed, expected) => {
  // readTimer calls each field like a signal, so every plain value is wrapped in a function.
  const signals = Object.fromEntries(
    Object.entries({ ...timers, ...changed }).map(([name, value]) => [name, () => value]),
  );
  // The extra 0.7 ms must vanish, as the update instant is rounded down to NOW.
  const timer = buildWidgetTimer(readTimer(signals as never, NOW), NOW + 0.7);
  expect(Object.values(timer)).toEqual([...expected, NOW]);
});

// In turn: a start 1 ms in the future (a missing kind means running), a break without an end, and
// a stopwatch in a break.
test.each<WidgetTimerState>([
  { mode: 'focus', startedAt: NOW + 1, endsAt: NOW + 60_000 },
  { mode: 'focus', kind: 'break' },
  { mode: 'live', kind: 'breakPaused', frozenSeconds: 5 },
])('shows no timer where its times make no sense', state => {
  expect(Object.values(buildWidgetTimer(state, NOW))).toEqual([0, 0, 0, 0, 0, NOW]);
});

test('keeps every number within its range', () => {
  const figures: WidgetFigures = {
    streak: 3.9,
    todayMinutes: 1500,
    goalMinutes: 45.7,
    hasActivity: true,
    complete: false,
    week: [0, NaN, -5, 10.5, 2000, 1, 2],
  };
  const none: WidgetTimerState = { mode: 'none' };
  expect(buildWidgetPayload(figures, none, NOW)).toEqual({
    version: 2,
    streak: 3,
    todayMinutes: 1440,
    goalMinutes: 45,
    dayKey: 20260301,
    hasActivity: 1,
    complete: 0,
    week: [0, 0, 0, 10, 1440, 1, 2],
    ...buildWidgetTimer(none, NOW),
    updatedAt: NOW,
  });
  // 0.5 would round down to a goal of 0, so it gets the usual 180 as well.
  const goals = [0, 0.5, NaN, Infinity, 2000];
  expect(
    goals.map(goalMinutes => buildWidgetPayload({ ...figures, goalMinutes }, none, NOW).goalMinutes),
  ).toEqual([180, 180, 180, 180, 1440]);
  expect(buildWidgetPayload({ ...figures, week: [1, 2] }, none, NOW).week).toEqual([]);
});

// The window runs from 23 February to 1 March. Both entries of 28 February add up to 25, the
// negative one counts as 0, and the days on either side of the window are left out.
test('adds up the last seven days, over the end of a month', () => {
  const entries = [
    { date: '2026-02-22', minutes: 99 },
    { date: '2026-02-23', minutes: 10 },
    { date: '2026-02-28T00:00:00', minutes: 20 },
    { date: '2026-02-28', minutes: 5 },
    { date: '2026-03-01', minutes: -5 },
    { date: '2026-03-02', minutes: 99 },
  ];
  expect(weekFrom(entries, new Date(NOW))).toEqual([10, 0, 0, 0, 0, 25, 0]);
});
