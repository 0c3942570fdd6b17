/*
 * Pins rounding and clamping: 0.375 becomes 38 percent, leaving 62 percent of 106.8, so 66.2.
 */
import { expect, it } from 'vitest';
import { ringOffset } from './ring-offset';

it.each([
  [undefined, 106.8],
  [-0.05, 106.8],
  [0.25, 80.1],
  [0.375, 66.2],
  [0.99, 1.1],
  [1.4, 0],
])('leaves out as much of the ring as is missing from the level: %s', (share, offset) => {
  expect(ringOffset(share)).toBe(offset);
});
