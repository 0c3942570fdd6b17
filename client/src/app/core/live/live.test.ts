/*
 * Pins the pauses between tries and the wait for a reachable device, under fake timers so that no
 * test really waits. Spies on the navigator and the document stand in for the device.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { jitteredDelay } from './jittered-delay';
import { reconnectDelays } from './restarts';
import { waitUntilReachable } from './wait-until-reachable';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// The draw spreads a pause by a quarter either way: for 30,000 ms, 0 gives 22,500 and almost 1
// gives 37,500. Try 99 is past the end of the list and takes its last entry.
it.each([
  [0, 0.5, 0],
  [1, 0.5, 2_000],
  [4, 0, 22_500],
  [99, 0.9999999, 37_500],
])('waits before try %d, with the draw %d, for %d ms', (attempt, draw, delay) => {
  expect(jitteredDelay(reconnectDelays, attempt, () => draw)).toBe(delay);
});

it('calls back once the device is online and the page is seen, and never at once', () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true);
  const hidden = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const [reached, cancelled] = [vi.fn(), vi.fn()];
  waitUntilReachable(reached);
  const cancel = waitUntilReachable(cancelled);
  online.mockReturnValue(false);
  hidden.mockReturnValue('visible');
  // The page is seen now but the device is offline, so the check gives up and leaves its listeners
  // in place for the next event.
  document.dispatchEvent(new Event('visibilitychange'));
  vi.runAllTimers();
  expect(reached).not.toHaveBeenCalled();

  online.mockReturnValue(true);
  dispatchEvent(new Event('online'));
  cancel();
  expect(reached).not.toHaveBeenCalled();
  vi.runAllTimers();
  // The first call took the listeners away, so a second event must change nothing.
  dispatchEvent(new Event('online'));
  vi.runAllTimers();
  expect(reached).toHaveBeenCalledTimes(1);
  expect(cancelled).not.toHaveBeenCalled();
});
