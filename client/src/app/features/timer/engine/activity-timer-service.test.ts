/*
 * Runs the app-wide timer service on fake time with a stubbed session and sound, to see when it
 * ticks, when it rings and whose subjects it keeps. The user signal and the sound mocks are shared
 * by the tests and reset before each one.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SoundService } from '#app/features/sounds/sound-service';
import { ActivityTimerService } from './activity-timer-service';

const MINUTE = 60_000;
const user = signal<{ id: string } | null>(null);
const sounds = { prepare: vi.fn(), play: vi.fn() };
let timer: ActivityTimerService;

beforeEach(() => {
  localStorage.clear();
  user.set({ id: 'sara' });
  vi.clearAllMocks();
  // Must come before the service is injected, so that its clock and timers are the fake ones.
  vi.useFakeTimers();
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthSessionService, useValue: { user } },
      { provide: SoundService, useValue: sounds },
    ],
  });
  timer = TestBed.inject(ActivityTimerService);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function pass(ms: number) {
  // Lets the effect that starts or changes the interval run before time moves on.
  TestBed.tick();
  vi.advanceTimersByTime(ms);
  TestBed.tick();
}

function show(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
  document.dispatchEvent(new Event('visibilitychange'));
}

test('counts while somebody looks', () => {
  timer.startLive();
  pass(65_000);
  expect(timer.liveTimeDisplay()).toBe('00:01:05');
});

test('rests while nobody looks, and chimes in time all the same', () => {
  timer.startPomodoro();
  pass(MINUTE);
  show('hidden');
  const sync = vi.spyOn(timer, 'sync');
  pass(23 * MINUTE);
  // Hidden, the service ticks every ten minutes, so 23 minutes bring two syncs instead of
  // thousands.
  expect(sync.mock.calls.length).toBeLessThan(4);
  expect(sounds.prepare).toHaveBeenCalledOnce();
  expect(sounds.play).not.toHaveBeenCalled();
  pass(MINUTE + 100);
  expect(sounds.play).toHaveBeenCalledExactlyOnceWith('phaseDone');
  expect(timer.pendingMinutes()).toBe(25);
  pass(60 * MINUTE);
  // The finished phase leaves no deadline, so the interval is gone and this hour adds no sync.
  expect(sync.mock.calls.length).toBeLessThan(6);
});

test('keeps a chosen subject, and gives the next student none of it', () => {
  timer.pomSubject.set('زیست‌شناسی');
  TestBed.tick();
  expect(localStorage.getItem('ketavo.activity-timer.v1')).toContain('زیست‌شناسی');
  user.set(null);
  TestBed.tick();
  // Signing out alone changes nothing, as the service ignores a missing id; the subject goes when
  // another id arrives.
  expect(timer.pomSubject()).toBe('زیست‌شناسی');
  user.set({ id: 'omid' });
  TestBed.tick();
  expect(timer.pomSubject()).toBe('');
});
