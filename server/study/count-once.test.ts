/*
 * Checks what each stretch adds to those listed before it, so the order within a case matters.
 */
import { expect, test } from 'vitest';
import { countOnce } from './count-once';

/**
 * Takes minutes; `studied` is less than the length where there were pauses. `minutes(0, 30, 25)`
 * has a pace of 5 to 6, so a full half hour after it adds 5.
 */
const minutes = (start: number, end: number, studied = end - start) => {
  return { start: start * 60_000, end: end * 60_000, seconds: studied * 60 };
};

test.each([
  ['apart', [minutes(0, 25), minutes(25, 50)], [25, 25]],
  ['one within the other', [minutes(10, 20), minutes(0, 30)], [10, 20]],
  ['half and half', [minutes(0, 20), minutes(10, 30)], [20, 10]],
  ['a session without pauses around a block with some', [minutes(0, 30, 25), minutes(0, 30)], [25, 5]],
  ['a block with pauses inside what was counted', [minutes(0, 30), minutes(0, 30, 25)], [30, 0]],
  ['three at once', [minutes(0, 10), minutes(5, 15), minutes(0, 20)], [10, 5, 5]],
])('counts each moment once: %s', (_, stretches, expected) => {
  expect(countOnce(stretches).map(seconds => seconds / 60)).toEqual(expected);
});
