/*
 * Runs RequestState against replies that each test releases by hand, with fake timers and an
 * injector that stands for the page. Subscribing to the shared request adds a subject to a list,
 * so the list shows what was sent and lets a test answer it. The cases cover sending one at a
 * time, being offline, refusals, and leaving the page.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { defer, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { RequestState } from './request-state';

/** The requests that were really sent, in order. */
let sent: Subject<ResponseEnvelope<string>>[];
let page: EnvironmentInjector;
let state: RequestState;

/**
 * Deferred, so each subscription makes a new subject. A retry therefore counts as another sending,
 * and a run that is turned away adds nothing.
 */
const request = defer(() => {
  const reply = new Subject<ResponseEnvelope<string>>();
  sent.push(reply);
  return reply;
});
/**
 * The error handler returns false by default, which leaves the wording to RequestState; fallback
 * is the text expected then.
 */
const handlers = () => ({ next: vi.fn(), error: vi.fn(() => false), settled: vi.fn(), fallback: 'نشد.' });
const success = { success: true, data: '' } as ResponseEnvelope<string>;
/**
 * Status 0 is how Angular reports a request that got no reply; the others stand for answers from
 * the server.
 */
const failure = (status: number) => new HttpErrorResponse({ status, error: { success: false } });

beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
  // An injector of its own can be destroyed within a test, which fires the DestroyRef that
  // RequestState listens to.
  page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  state = runInInjectionContext(page, () => new RequestState());
});
afterEach(() => {
  vi.useRealTimers();
  // Also puts back navigator.onLine, which would otherwise stay offline for the next test.
  vi.restoreAllMocks();
});

it('sends one request at a time, and says after 5 s that it is slow', () => {
  const [first, second] = [handlers(), handlers()];
  state.run(request, first);
  state.run(request, second);
  expect(sent).toHaveLength(1);
  vi.advanceTimersByTime(4999);
  expect(state.slow()).toBe(false);
  vi.advanceTimersByTime(1);
  expect([state.loading(), state.slow()]).toEqual([true, true]);

  sent[0]!.next(success);
  expect([state.loading(), state.slow()]).toEqual([false, false]);
  expect(first.next).toHaveBeenCalledWith(success);
  // The second run was dropped, not queued, so none of its handlers may hear of the end.
  expect(second.settled).not.toHaveBeenCalled();
});

it('sends nothing while the device is offline, and the same request when it is tried again', () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const asked = handlers();
  state.run(request, asked);
  expect([sent.length, state.loading(), state.offline(), state.error()]).toEqual([
    0,
    false,
    true,
    'اینترنت وصل نیست.',
  ]);
  // A run that never left the device is over too, so a form waiting for settled isn't left
  // hanging.
  expect(asked.settled).toHaveBeenCalledOnce();

  online.mockReturnValue(true);
  state.retry();
  expect([state.offline(), state.error()]).toEqual([false, '']);
  // This is the first entry because the offline run never subscribed; only the retry did.
  sent[0]!.next(success);
  expect(asked.next).toHaveBeenCalledOnce();
});

it('tells the form of refusals only, and words those that it leaves', () => {
  const asked = handlers();
  state.run(request, asked);
  sent[0]!.error(failure(0));
  // No answer at all isn't a refusal: the state shows it as offline without asking the handler.
  expect(asked.error).not.toHaveBeenCalled();
  expect(state.offline()).toBe(true);

  state.run(request, asked);
  sent[1]!.error(failure(418));
  expect(state.error()).toBe('نشد.');

  // Returning true means the form has told the user itself, so no general message may appear.
  asked.error.mockReturnValue(true);
  state.run(request, asked);
  sent[2]!.error(failure(418));
  expect(state.error()).toBe('');
  // Once for each of the three runs, whether the failure was a lost connection or a refusal.
  expect(asked.settled).toHaveBeenCalledTimes(3);
});

it('keeps for later what may not be lost, and forgets all when its page is left', () => {
  const [later, asked] = [vi.fn(), handlers()];
  state.run(request, asked);
  state.whenFree(later);
  expect(later).not.toHaveBeenCalled();
  sent[0]!.error(failure(500));
  // The kept action runs even though the request failed; it waits for the end, not for success.
  expect(later).toHaveBeenCalledOnce();

  state.run(request, asked);
  state.whenFree(later);
  page.destroy();
  // Leaving the page unsubscribes from the request and drops the action kept for later, so its
  // count stays at the one call from before.
  expect(sent[1]!.observed).toBe(false);
  expect(later).toHaveBeenCalledOnce();
});
