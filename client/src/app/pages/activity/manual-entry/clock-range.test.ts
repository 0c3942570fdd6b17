/*
 * Pins down how two clock times become a stretch on real days, and the small sums behind the form.
 * Most cases pass their own "now", so the results don't hang on when the tests run.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  type ClockRange,
  clockRangeOf,
  daysAgo,
  manualRange,
  nowRounded5,
  rangeMinutes,
  startingBefore,
  stepped,
  typedTime,
} from './clock-range';

/** On this device, whatever its time zone. */
const at = (day: number, hour: number, minute = 0, second = 0) =>
  new Date(2026, 2, day, hour, minute, second);
const range = (text: string): ClockRange => {
  // Splits at anything that isn't a digit: '13:05 14:05' gives 13, 5, 14, 5.
  const [sh = 0, sm = 0, eh = 0, em = 0] = text.split(/\D+/).map(Number);
  return { sh, sm, eh, em };
};

test.each([
  ['an hour of today', '13:00 14:00', 10, at(10, 15), at(10, 13), at(10, 14)],
  ['an hour of yesterday', '13:00 14:00', 9, at(10, 15), at(9, 13), at(9, 14)],
  ['last night, chosen as today', '23:00 01:00', 10, at(10, 15), at(9, 23), at(10, 1)],
  ['last night, chosen as yesterday', '23:00 01:00', 9, at(10, 15), at(9, 23), at(10, 1)],
  ['an end that is still to come', '13:00 16:00', 10, at(10, 15), at(10, 13), at(10, 16)],
  ['an end that was rounded up', '13:05 14:05', 10, at(10, 14, 3, 9), at(10, 13, 5), at(10, 14, 3, 9)],
  ['an end that was rounded up to midnight', '23:00 00:00', 10, at(10, 23, 58), at(10, 23), at(10, 23, 58)],
])('means %s', (_, clock, day, now, start, end) => {
  // For 23:00 to 01:00 chosen as today at 15:00, the end would fall tomorrow, past the two minutes
  // allowed, so both times move back a day.
  expect(manualRange(range(clock), at(day, 12), now)).toMatchObject({ start, end });
});

test('knows yesterday and the length of a night where the clocks are put forward', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const justAfterMidnight = new Date(2026, 2, 30, 0, 30);
  // Going back 24 hours from here would land at 23:30 on the 28th, since the 29th has only 23
  // hours.
  const yesterday = daysAgo(1, justAfterMidnight);
  expect(yesterday.getDate()).toBe(29);
  const { start, end, minutes } = manualRange(range('01:30 03:30'), yesterday, justAfterMidnight);
  // The clock shows 120 minutes, of which 60 were skipped.
  expect([(+end - +start) / 60_000, minutes]).toEqual([60, 60]);
});
// Gives the time zone back to the tests that follow.
afterEach(() => void vi.unstubAllEnvs());

test('reckons with the clock', () => {
  // One minute backwards counts as nearly a whole day: -1 + 1440 = 1439.
  expect(['09:00 09:00', '23:00 01:00', '10:30 10:29'].map(text => rangeMinutes(range(text)))).toEqual([
    0, 120, 1439,
  ]);
  expect([at(1, 14, 2), at(1, 14, 3), at(1, 23, 58)].map(nowRounded5)).toEqual([
    { eh: 14, em: 0 },
    { eh: 14, em: 5 },
    { eh: 0, em: 0 },
  ]);
  expect(startingBefore({ eh: 0, em: 30 }, 90)).toEqual(range('23:00 00:30'));
  expect([stepped('sm', 7, 1), stepped('em', 7, -1), stepped('sm', 58, 1), stepped('eh', 0, -1)]).toEqual([
    12, 2, 3, 23,
  ]);
  expect(['۷', '75', 'ab', '٢٣٤'].map(text => typedTime('sm', text))).toEqual([7, 59, undefined, 23]);
  expect(typedTime('sh', '75')).toBe(23);
});

test('shows a stored entry as it was entered, though its end was cut', () => {
  const shown = (end?: Date) => clockRangeOf(at(9, 23), 60, end);
  // One millisecond short of the full end counts as cut, so 00:00 is shown; 30 minutes off does
  // not.
  expect(shown(new Date(at(10, 0).getTime() - 1))).toEqual(range('23:00 00:00'));
  expect(shown()).toEqual(range('23:00 00:00'));
  expect(shown(at(10, 0, 30))).toEqual(range('23:00 00:30'));
});
