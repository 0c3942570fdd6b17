/*
 * Checks the pure state functions with fixed local times: the gap between activities of one kind,
 * the list of days and the mending of stored text.
 */
import { expect, test } from 'vitest';
import { engagementDayKey, parseEngagement, recorded } from './engagement-state';

const NOON = new Date(2026, 2, 7, 12).getTime();
const empty = parseEngagement(null);

test('counts one of a kind in a minute, and each day once', () => {
  const first = recorded(empty, 'task', NOON)!;
  expect(recorded(first, 'task', NOON + 59_000)).toBeNull();
  const both = recorded(first, 'study', NOON + 10_000)!;
  expect(both).toMatchObject({ count: 2, days: ['2026-3-7'] });
  // Noon plus 13 hours is one o'clock the next day, so a second day is added.
  const later = recorded(both, 'task', NOON + 13 * 3_600_000)!;
  expect(later).toMatchObject({ count: 3, days: ['2026-3-7', '2026-3-8'] });
});

test('keeps the last sixty days', () => {
  // Runs from sixty days before `NOON` to yesterday, so today is the sixty-first and pushes out
  // the oldest.
  const days = Array.from({ length: 60 }, (_, day) => engagementDayKey(NOON - (60 - day) * 86_400_000));
  expect(recorded({ ...empty, days }, 'room', NOON)!.days).toEqual([...days.slice(1), '2026-3-7']);
});

test.each([
  [
    '{"count":12.7,"days":["2026-1-1",5],"last":{"task":1,"other":2,"room":"x"}}',
    { count: 12, days: ['2026-1-1'], last: { task: 1 } },
  ],
  ['{"count":"12","days":"x"}', empty],
  ['7', empty],
])('mends %s', (stored, state) => {
  expect(parseEngagement(stored)).toEqual(state);
});
