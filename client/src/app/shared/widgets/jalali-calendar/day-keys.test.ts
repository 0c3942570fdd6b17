/*
 * Runs `dayForKey` alone through a table of a key, the Jalali day it starts from and the day it
 * must lead to.
 */
import { expect, it } from 'vitest';
import { dayForKey } from './day-keys';

// Saturday is weekday 0, so Home on Friday the 1st gives 1 - 6 = -5, held at 1.
it.each([
  // 1 Farvardin 1404 is a Friday, and 1403 a leap year.
  ['ArrowLeft', [1403, 12, 30], [1404, 1, 1]],
  ['ArrowRight', [1404, 1, 1], [1403, 12, 30]],
  ['ArrowDown', [1404, 6, 30], [1404, 7, 6]],
  ['ArrowUp', [1404, 1, 3], [1403, 12, 26]],
  ['Home', [1404, 1, 5], [1404, 1, 2]],
  ['End', [1404, 1, 5], [1404, 1, 8]],
  ['Home', [1404, 1, 1], [1404, 1, 1]],
  ['End', [1404, 1, 31], [1404, 1, 31]],
  ['PageUp', [1404, 1, 31], [1403, 12, 30]],
  ['PageDown', [1404, 12, 29], [1405, 1, 29]],
  ['PageDown', [1404, 6, 31], [1404, 7, 30]],
])('%s leads from %j to %j', (key, [jy = 0, jm = 0, jd = 0], [year, month, day]) => {
  expect(dayForKey(key, { jy, jm, jd })).toEqual({ jy: year, jm: month, jd: day });
});
