import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { SessionStopwatch } from './session-stopwatch';

afterEach(() => vi.useRealTimers());

it('does not tick on for a page that was left before the session began', () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [SessionStopwatch] });
  const stopwatch = TestBed.inject(SessionStopwatch);
  stopwatch.start(125);
  vi.advanceTimersByTime(2_000);
  expect(stopwatch.elapsedSeconds()).toBe(127);
  TestBed.resetTestingModule();
  stopwatch.start();
  expect([stopwatch.running(), vi.getTimerCount()]).toEqual([false, 0]);
});
