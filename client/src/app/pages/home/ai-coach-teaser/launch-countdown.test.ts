/*
 * Checks the countdown's two wordings and its end against fixed moments around the launch, which
 * is 04:30 UTC.
 */
import { expect, test } from 'vitest';
import { launchCountdown } from './launch-countdown';

// Started minutes are dropped: 03:24:30 leaves 65.5 minutes, told as 1 hour and 5 minutes.
test.each([
  ['2026-09-10T04:30:00Z', '۲ روز و ۰ ساعت', '۲ روز، ۰ ساعت و ۰ دقیقه'],
  ['2026-09-12T03:24:30Z', '۱ ساعت و ۵ دقیقه', '۰ روز، ۱ ساعت و ۵ دقیقه'],
  ['2026-09-12T04:29:30Z', '۰ ساعت و ۰ دقیقه', '۰ روز، ۰ ساعت و ۰ دقیقه'],
])('at %s the coach opens in %s', (now, short, full) => {
  expect(launchCountdown(Date.parse(now))).toEqual({ short, full });
});

test('the countdown ends with the launch', () => {
  expect(launchCountdown(Date.parse('2026-09-12T04:30:00Z'))).toBeNull();
});
