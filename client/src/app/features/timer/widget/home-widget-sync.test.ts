/*
 * Runs HomeWidgetSync against a scripted phone and stubbed services, and checks which calls reach
 * the home-screen widget. Each test gets its setup from start, which begins the watching at once,
 * then moves the faked clock with pass and reads the recorded calls with told. Since told empties
 * the record, its result covers just the time since the previous look, and the order of these
 * calls matters. Signals and one mutable server object let a test change midway what the services
 * say.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Observable, of, Subject, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Platform } from '#app/core/phone/phone-bridge';
import { ScriptedPhone } from '#app/core/phone/testing/scripted-phone';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { AnalyticsApi } from '#app/features/analytics/analytics-api';
import { ActivityTimerService } from '../engine/activity-timer-service';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { StudyService } from '#app/features/study/study-service';
import { HomeWidgetSync } from './home-widget-sync';

/**
 * Twenty minutes before local midnight, so that moving the clock by an hour lands on the next day.
 */
const LATE = new Date(2026, 2, 1, 23, 40);

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: LATE });
});
afterEach(() => void vi.useRealTimers());

function start(
  given: { platform?: Platform; hasData?: boolean; isOffline?: boolean; isSignedOut?: boolean } = {},
) {
  const { platform = 'android', hasData = false, isOffline = false, isSignedOut = false } = given;
  const plugin = {
    status: async () => ({ hasData, placed: 1, pinSupported: true }),
    requestPin: async () => ({ requested: true }),
    update: async () => undefined,
    timer: async () => undefined,
    clear: async () => undefined,
  };
  const phone = new ScriptedPhone(platform, { KetavoWidget: plugin });
  const user = signal<{ id: string } | null>(isSignedOut ? null : { id: 'sara' });
  const changed = signal(0);
  const progress = signal<object | null>(null);
  const server = {
    stats: of({ todaySeconds: 3000, totalSessions: 2 }) as Observable<unknown>,
  };
  // The answer is a function, so server.stats is read at each request and a test can swap it after
  // the start.
  const reply = (answer: () => Observable<unknown>) => () =>
    isOffline ? throwError(() => new Error('offline')) : answer();
  TestBed.configureTestingModule({
    providers: [
      phone.provider,
      { provide: AuthSessionService, useValue: { user, isAuthenticated: () => user() !== null } },
      { provide: UserSettingsService, useValue: { dailyGoalMinutes: signal(120) } },
      { provide: StudyService, useValue: { changed, getTodayStats: reply(() => server.stats) } },
      {
        provide: AnalyticsApi,
        useValue: {
          getHeatmapRange: reply(() => of([{ date: '2026-03-01', minutes: 50 }])),
        },
      },
      {
        provide: GamificationProgressService,
        useValue: {
          progress,
          load: reply(() => {
            const data = { streak: 4, totalStudyMinutes: 900 };
            progress.set(data);
            return of(data);
          }),
        },
      },
    ],
  });
  const sync = TestBed.inject(HomeWidgetSync);
  sync.watch();
  // The first tick runs the waiting effects, so their timeouts exist before the clock moves; the
  // second runs effects of signals that changed meanwhile.
  const pass = async (ms: number) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(ms);
    TestBed.tick();
  };
  /** What the widget was told since the last look. */
  const told = () =>
    phone.calls
      .splice(0)
      .filter(([name]) => name.startsWith('KetavoWidget.') && !name.endsWith('status'))
      .map(
        ([name, given]) => [name.slice('KetavoWidget.'.length), given as Record<string, unknown>] as const,
      );
  // The user goes first, so the session already counts as signed out when the hooks run.
  const signOut = () => {
    user.set(null);
    void TestBed.inject(SignOutHooks).run();
  };
  return {
    sync,
    phone,
    user,
    changed,
    server,
    pass,
    told,
    signOut,
    timer: TestBed.inject(ActivityTimerService),
  };
}

// The stubbed 3000 seconds become 50 minutes, which is also the last entry of the week.
test('fills the widget after the sign-in, and then tells only what changes', async () => {
  const { pass, told, changed, timer } = start();
  await pass(5000);
  expect(told().at(-1)).toEqual([
    'update',
    expect.objectContaining({
      streak: 4,
      todayMinutes: 50,
      goalMinutes: 120,
      complete: 1,
      week: [0, 0, 0, 0, 0, 0, 50],
    }),
  ]);

  // This makes the sync ask again, but the answers are the same, so the new payload equals the
  // last one and is not sent.
  changed.set(1);
  await pass(5000);
  expect(told()).toEqual([]);

  timer.startPomodoro();
  await pass(60_000);
  expect(told()).toEqual([['timer', expect.objectContaining({ timerMode: 1, timerPhase: 1 })]]);
  timer.pausePomodoro();
  // 100 ms is less than the debounce of 1200 ms, so the refetch that a stopped timer causes cannot
  // add an update here.
  await pass(100);
  expect(told()).toEqual([
    ['timer', expect.objectContaining({ timerMode: 1, timerPhase: 2, timerFrozenSeconds: 60 })],
  ]);
});

test('takes yesterday out after midnight', async () => {
  const { pass, told, phone } = start();
  await pass(5000);
  told();
  // The clock goes from 23:40:05 to 00:40:05. The stored minutes and week still carry the key
  // 20260301, so the push on pause sends 0 and an empty week for 20260302.
  await pass(3_600_000);
  phone.pause();
  await pass(0);
  expect(told()).toContainEqual([
    'update',
    expect.objectContaining({ dayKey: 20260302, todayMinutes: 0, week: [] }),
  ]);
});

// Offline, a widget that has data gets no update, while an empty one gets zeros once: the later
// push builds the same payload and is dropped.
test.each([
  ['keeps', true, []],
  ['empties', false, [expect.objectContaining({ streak: 0, todayMinutes: 0, complete: 0 })]],
])('%s what the widget shows while nothing can be known', async (_, hasData, updates) => {
  const { pass, told } = start({ hasData, isOffline: true });
  await pass(5000);
  const sent = told().filter(([name]) => name === 'update');
  expect(sent.map(([, payload]) => payload)).toEqual(updates);
});

test('clears the widget at the sign-out, and drops what was still on its way', async () => {
  const { pass, told, server, changed, signOut, user } = start();
  await pass(5000);
  const late = new Subject();
  server.stats = late;
  changed.set(1);
  // Just past the debounce, so the request has begun and now waits for the late subject when the
  // student signs out.
  await pass(1300);
  told();

  signOut();
  late.next({ success: true, data: { todaySeconds: 60_000, totalSessions: 9 } });
  late.complete();
  await pass(5000);
  expect(told()).toEqual([['clear', undefined]]);

  server.stats = throwError(() => new Error('offline'));
  user.set({ id: 'omid' });
  await pass(5000);
  expect(told().map(([, payload]) => payload['todayMinutes'] ?? 0)).not.toContain(1000);
});

// No sign-out hook runs here: watch itself finds nobody signed in and clears what the widget still
// holds.
test('clears the widget of a student who signed out before this began', async () => {
  const { pass, told } = start({ hasData: true, isSignedOut: true });
  await pass(5000);
  expect(told()).toEqual([['clear', undefined]]);
});

test('has nothing to do where there is no such widget', async () => {
  const { sync, pass, told } = start({ platform: 'ios' });
  await pass(5000);
  expect(told()).toEqual([]);
  expect(await sync.status()).toBeNull();
});
