/*
 * Runs `PresenceService` on fake time against a scripted hub and a fake HTTP backend, to check
 * when it listens and when it polls. The tests move the clock with `wait`, then answer whatever
 * requests are open with `answer`.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HubConnectionFactory } from '#app/core/live/hub-connection-factory';
import { ScriptedHub } from '#app/core/live/testing/scripted-hub';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { PresenceService } from './presence-service';

let hub: ScriptedHub;
let people: PresenceService;
let http: HttpTestingController;

/**
 * Even 0 ms lets pending promises settle, which the asynchronous creation of the hub needs.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Matching takes the requests out of the backend, so each call returns only those made since the
 * last one.
 */
const requests = () => http.match(request => request.url.endsWith('/app/presence'));
const answer = (online: number) => {
  for (const request of requests()) request.flush({ success: true, data: { online, studying: 0 } });
};

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  hub = new ScriptedHub();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthSessionService, useValue: { isAuthenticated: () => true } },
      { provide: HubConnectionFactory, useValue: { create: async () => hub } },
    ],
  });
  http = TestBed.inject(HttpTestingController);
  people = TestBed.inject(PresenceService);
});
afterEach(() => vi.useRealTimers());

it('hears the counts while it is connected, and asks for them every half minute while it is not', async () => {
  hub.isReachable = false;
  people.watch();
  await wait(0);
  answer(3);
  expect(people.presence()).toEqual({ online: 3, studying: 0 });
  hub.isReachable = true;
  await wait(3_000); // the next try
  expect(people.connected()).toBe(true);
  hub.push('PresenceUpdated', { online: 5, studying: 2 });
  // Two polling intervals long, so the empty list below proves that connecting has ended the
  // polling.
  await wait(60_000);
  expect(requests()).toEqual([]);

  hub.drop();
  // Answered without any wait: losing the connection asks at once, and the next request follows
  // half a minute later.
  answer(4);
  expect([people.connected(), people.presence()?.online]).toEqual([false, 4]);
  await wait(30_000);
  answer(6);
  expect(people.presence()?.online).toBe(6);
});

it('hears the counts for whoever comes back before the connection was built', async () => {
  // Watching ends before the promise of the hub has resolved. The second watcher must still get a
  // hub that passes events on.
  people.watch()();
  await wait(0);
  people.watch();
  await wait(0);
  hub.push('PresenceUpdated', { online: 5, studying: 2 });
  expect(people.presence()?.online).toBe(5);
});

it('works only as long as somebody watches', async () => {
  const [first, second] = [people.watch(), people.watch()];
  await wait(0);
  answer(1);
  first();
  // Ending the same watch twice counts once, otherwise the second watcher would lose its
  // connection here.
  first();
  expect([people.connected(), hub.stop.mock.calls.length]).toEqual([true, 0]);
  second();
  expect([people.connected(), hub.stop.mock.calls.length]).toEqual([false, 1]);
  await wait(120_000);
  expect(requests()).toEqual([]);
  // The last counts stay readable after everybody has stopped watching.
  expect(people.presence()?.online).toBe(1);
});
