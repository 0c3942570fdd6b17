/*
 * Runs a saving against requests that stay open until the test answers them through the sent list.
 * Fake timers stand for the wait, and an injector of its own for the screen, so that destroying it
 * plays the user leaving.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { defer, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { saving, type Saving } from './saving';

/** The requests that were really sent, in order. */
let sent: Subject<string>[];
let page: EnvironmentInjector;
let save: Saving;

/**
 * Each subscription makes a new subject, so the length of the list counts real sends, and a retry
 * of the same observable shows up as a further entry.
 */
const request = defer(() => {
  const answer = new Subject<string>();
  sent.push(answer);
  return answer;
});
/**
 * A failed handler that returns false leaves the failure to be worded by the saving; true, as set
 * further down, keeps the error empty.
 */
const handlers = () => ({ done: vi.fn(), failed: vi.fn(() => false), fallback: 'نشد.' });
const refusal = (status: number, error = {}) => new HttpErrorResponse({ status, error });

beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
  page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  save = runInInjectionContext(page, saving);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('sends one request at a time, and says after 5 s that it is slow', () => {
  const [first, second] = [handlers(), handlers()];
  save.run(request, first);
  save.run(request, second);
  expect(sent).toHaveLength(1);
  vi.advanceTimersByTime(4999);
  expect(save.slow()).toBe(false);
  vi.advanceTimersByTime(1);
  expect([save.busy(), save.slow()]).toEqual([true, true]);

  sent[0]!.next('saved');
  expect([save.busy(), save.slow()]).toEqual([false, false]);
  expect(first.done).toHaveBeenCalledWith('saved');
  expect(second.done).not.toHaveBeenCalled();
});

it('sends nothing while the device is offline, and the same request when it is tried again', () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const asked = handlers();
  save.run(request, asked);
  // Offline, run returns before it subscribes or becomes busy, but it has already stored the
  // request for retry.
  expect([sent.length, save.busy(), save.offline(), !!save.error()]).toEqual([0, false, true, true]);

  online.mockReturnValue(true);
  save.retry();
  expect([save.offline(), save.error()]).toEqual([false, '']);
  sent[0]!.next('saved');
  expect(asked.done).toHaveBeenCalledOnce();
});

it('sorts what the server refused into the form’s fields, and words the rest unless the form does', () => {
  // The server's FirstName has to be found under firstName and come out as name, the form's own
  // word for it.
  const errors = [{ field: 'FirstName', message: 'نام را بنویس.' }];
  save.run(request, { fields: { firstName: 'name' } });
  sent[0]!.error(refusal(400, { success: false, errors }));
  expect([save.fieldErrors(), save.error()]).toEqual([{ name: 'نام را بنویس.' }, '']);

  const asked = handlers();
  save.run(request, asked);
  expect(save.fieldErrors()).toEqual({});
  sent[1]!.error(refusal(418));
  expect(save.error()).toBe('نشد.');

  asked.failed.mockReturnValue(true);
  save.run(request, asked);
  sent[2]!.error(refusal(418));
  expect(save.error()).toBe('');
});

it('keeps for later what may not be lost, and tells nobody once its page is left', () => {
  const [later, asked] = [vi.fn(), handlers()];
  save.run(request, asked);
  save.whenIdle(later);
  expect(later).not.toHaveBeenCalled();
  sent[0]!.error(refusal(500));
  expect(later).toHaveBeenCalledOnce();

  save.run(request, asked);
  save.whenIdle(later);
  page.destroy();
  // Leaving does not unsubscribe, so the request still reaches the server. Its answer then finds
  // the screen destroyed and calls nobody: later keeps its one call from the first round.
  expect(sent[1]!.observed).toBe(true);
  sent[1]!.next('saved');
  expect([asked.done.mock.calls.length, later.mock.calls.length]).toEqual([0, 1]);
});
