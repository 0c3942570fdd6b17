import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { SessionStopwatch } from './session-stopwatch';

afterEach(() => vi.useRealTimers());

it('loses nothing to a clock that is set back, and does not tick on for a page that was left', () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [SessionStopwatch] });
  const stopwatch = TestBed.inject(SessionStopwatch);
  stopwatch.start(125);
  vi.advanceTimersByTime(2_000);
  vi.setSystemTime(Date.now() - 7_200_000); // the clock is set back
  vi.advanceTimersByTime(1_000);
  expect(stopwatch.elapsedSeconds()).toBe(128);
  TestBed.resetTestingModule();
  stopwatch.start();
  expect([stopwatch.running(), vi.getTimerCount()]).toEqual([false, 0]);
});
