/*
 * Checks the analytics service together with the real breaker and script loader, and then the two
 * helpers that word durations and routes. The clock is faked and no outside script runs: `begin`
 * brings the service to the point where the script element is in the page, and a test then plays
 * the outcome by sending 'load' or 'error' to that element, or by letting time pass. What the
 * service sends ends up in `calls`.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { UserRole } from '#contract/rules/user';
import { environment } from '../environment';
import { AnalyticsEvent } from './analytics-event';
import type { AnalyticsWindow } from './analytics-script';
import { AnalyticsService } from './analytics-service';
import { AnalyticsTag } from './analytics-tag';
import { durationBucket } from './duration-bucket';
import { ExternalAccessBreaker } from './external-access-breaker';
import { normalizeRoutePath } from './normalize-route-path';

const MINUTE = 60_000;
/**
 * A blank username and no first name, so that `identify` has to fall back to its general name.
 */
const sara = { id: 'u1', username: ' ', firstName: null, role: UserRole.Student };
const outside = window as AnalyticsWindow;
const script = () => document.getElementById('clarity-script');

let analytics: AnalyticsService;
let calls: unknown[][];

beforeEach(() => {
  // The faked clock still moves along with real time, besides the jumps that the tests make.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // The breaker keeps failures here, and one left by an earlier test would hold back the next
  // start.
  localStorage.clear();
  calls = [];
  environment.clarity.projectId = 'project';
  // The project is appended after the '#', so the address leads to no server.
  environment.clarity.scriptUrl = 'about:blank#';
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', children: [] }])] });
  analytics = TestBed.inject(AnalyticsService);
});

afterEach(() => {
  environment.clarity.projectId = '';
  script()?.remove();
  vi.useRealTimers();
});

/** The moment at which the service's script has been put into the page. */
async function begin() {
  analytics.watch();
  await vi.advanceTimersByTimeAsync(3000);
  // The start delay is over by now, but the loader comes by a dynamic import, which no timer
  // drives, so the element has to be waited for.
  await vi.waitFor(() => expect(script()).not.toBeNull());
}

async function load() {
  // Takes the place of the queueing function, as the loaded script would. `send` looks the
  // function up at the time of the call, so the flush after 'load' already lands here.
  outside.clarity = (...call) => calls.push(call);
  script()!.dispatchEvent(new Event('load'));
  await vi.advanceTimersByTimeAsync(1);
}

describe('the analytics service', () => {
  it('gets what was reported before it was ready, up to a hundred calls', async () => {
    await begin(); // two tags
    analytics.identify(sara); // three calls
    analytics.identify(sara);
    // Two tags and three calls for the user make 5; the second `identify` adds none. So 95 of
    // these 96 fit, '0' to '94', and '95' is dropped.
    for (let i = 0; i < 96; i++) analytics.upgrade(`${i}`);
    await load();
    expect(calls).toHaveLength(100);
    expect(calls).toContainEqual(['identify', 'u1', undefined, undefined, 'کاربر']);
    expect(calls).toContainEqual(['set', 'role', 'Student']);
    expect(calls.at(-1)).toEqual(['upgrade', '94']);
  });

  it('learns the route without whose it is, and no empty tags', async () => {
    await begin();
    await load();
    // Drops the platform and version tags sent on loading. The recorder reads the variable anew,
    // so it fills the new array.
    calls = [];
    await TestBed.inject(Router).navigateByUrl('/rooms/42/voice?title=x');
    // The empty priority is left out, but 0 stars is a value and is sent as '0'. Tags go out
    // before their event.
    analytics.track(AnalyticsEvent.TodoCreated, { [AnalyticsTag.Priority]: '', [AnalyticsTag.Stars]: 0 });
    expect(calls).toEqual([
      ['set', 'route', '/rooms/:id/voice'],
      ['set', 'stars', '0'],
      ['event', 'todo_created'],
    ]);
  });

  it('is left alone for the rest of the page run when it cannot be reached, and rests after that', async () => {
    await begin();
    script()!.dispatchEvent(new Event('error'));
    await vi.advanceTimersByTimeAsync(1);
    expect(script()).toBeNull();
    // Other code may still call the global function, so giving up has to leave one that can be
    // called.
    outside.clarity!('event', 'from elsewhere');
    analytics.upgrade('lost');

    // New instances stand for a reload: the breaker reads the stored failure, whose pause of one
    // minute outlasts the 10 s below.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
    TestBed.inject(AnalyticsService).watch();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(script()).toBeNull();
  });

  it('is given up when its script takes longer than 15 s', async () => {
    await begin();
    await vi.advanceTimersByTimeAsync(15_000);
    expect(script()).toBeNull();
    expect(TestBed.inject(ExternalAccessBreaker).allowed('clarity')).toBe(false);
  });

  it('is never loaded without a project', async () => {
    environment.clarity.projectId = '';
    analytics.watch();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(script()).toBeNull();
  });
});

describe('the breaker', () => {
  it('lets a failing endpoint rest for longer and longer, then try once', () => {
    const breaker = TestBed.inject(ExternalAccessBreaker);
    // The pause doubles from one minute; the sixth failure would give 32 and is held at 30.
    for (const minutes of [1, 2, 4, 8, 16, 30, 30]) {
      breaker.failed('push-web');
      vi.setSystemTime(Date.now() + minutes * MINUTE - 100);
      expect(breaker.allowed('push-web')).toBe(false);
      vi.setSystemTime(Date.now() + 100);
      expect(breaker.allowed('push-web')).toBe(true);
      // The yes just before began a trial, and a second caller is refused while it runs.
      expect(breaker.allowed('push-web')).toBe(false);
    }
    // A trial that nobody reports on ends after a minute, and another one may begin.
    vi.setSystemTime(Date.now() + MINUTE);
    expect(breaker.allowed('push-web')).toBe(true);
    breaker.succeeded('push-web');
    expect(breaker.allowed('push-web')).toBe(true);
    expect(breaker.allowed('push-web')).toBe(true);
  });

  it('remembers across reloads only what it can read', () => {
    const later = Date.now() + MINUTE;
    const records = {
      clarity: { failures: 1, retryAt: later },
      'push-web': { failures: 1, retryAt: 'soon' },
      other: { failures: 1, retryAt: later },
    };
    localStorage.setItem('ketavo_external_access', JSON.stringify(records));
    const breaker = new ExternalAccessBreaker();
    // A `retryAt` that is no number voids its record, so 'push-web' counts as not having failed.
    expect([breaker.allowed('clarity'), breaker.allowed('push-web')]).toEqual([false, true]);
    breaker.failed('push-native');
    const stored = JSON.parse(localStorage.getItem('ketavo_external_access')!) as object;
    // Saving writes the whole map: 'clarity' survives from the stored records, while the
    // unreadable and the unknown entry are gone.
    expect(Object.keys(stored)).toEqual(['clarity', 'push-native']);
  });

  it('allows nothing while the device is offline', () => {
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false);
    expect(TestBed.inject(ExternalAccessBreaker).allowed('clarity')).toBe(false);
  });
});

// A lower bound belongs to its bucket: 5 is already '5_15m', and 120 is 'over_2h'.
it.each([
  [NaN, 'unknown'],
  [0, 'unknown'],
  [4.9, 'under_5m'],
  [5, '5_15m'],
  [59, '30_60m'],
  [60, '1_2h'],
  [120, 'over_2h'],
])('%s minutes are %s', (minutes, bucket) => expect(durationBucket(minutes)).toBe(bucket));

// A segment is replaced when the whole of it is a number or a UUID, so 'sara17' stays.
it.each([
  ['', '/'],
  ['/', '/'],
  ['/users/17?tab=1', '/users/:id'],
  ['/users/3F2504E0-4F89-11D3-9A0C-0305E82C3301#top', '/users/:id'],
  ['/u/sara17', '/u/sara17'],
])('“%s” is reported as %s', (address, path) => expect(normalizeRoutePath(address)).toBe(path));
