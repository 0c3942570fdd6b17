/*
 * Runs the real RoomStudyRecords, RecordLocks and recordStorage together, with the study service,
 * the session and the browser's lock manager mocked. A tab is an injector of its own; tabs share
 * localStorage and the names in `held`, so one can find what another left open. Timers are fake,
 * and a test moves them by hand. Most checks compare the calls of `endSession` with what remains
 * in storage.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { StudyService } from '#app/features/study/study-service';
import { RecordLocks } from './record-locks';
import { recordStorage } from './record-storage';
import { RoomStudyRecords } from './room-study-records';

const user = { id: 'sara' };
const started = { id: 'r1', userId: 'sara', seconds: 0 };
const endSession = vi.fn();
const accepted = () => of({});
const failsWith = (status: number) => () => throwError(() => new HttpErrorResponse({ status }));

/** As in a browser: what one tab holds, no other gets. */
const held = new Set<string>();
/**
 * Does not queue: when the name is taken, the work runs at once with null in place of a lock.
 */
const locks = {
  request: async (name: string, _: object, work: (lock: object | null) => Promise<unknown>) => {
    if (held.has(name)) return work(null);
    held.add(name);
    try {
      return await work({});
    } finally {
      held.delete(name);
    }
  },
};
/**
 * The new injector gives a tab its own RecordLocks, so its in-memory set knows nothing of other
 * tabs and just the mocked browser lock stands between them.
 */
const openTab = () =>
  createEnvironmentInjector([RecordLocks, RoomStudyRecords], TestBed.inject(EnvironmentInjector)).get(
    RoomStudyRecords,
  );
/**
 * Moves no time, but lets pending promise callbacks run.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  held.clear();
  user.id = 'sara';
  endSession.mockReset().mockImplementation(accepted);
  vi.stubGlobal('navigator', { locks });
  TestBed.configureTestingModule({
    providers: [
      { provide: StudyService, useValue: { endSession } },
      { provide: AuthSessionService, useValue: { user: () => user } },
    ],
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('leaves a record alone that another tab is at work on, until that tab is gone', async () => {
  const [first, second] = [openTab(), openTab()];
  const record = first.keep(started);
  await vi.advanceTimersByTimeAsync(15_000);
  // 15 - 0 reaches the saving step of 15 s, so 15 is what the other tab finds in storage later.
  record.count(15);
  expect(await second.settle()).toBe(false);
  expect(endSession).not.toHaveBeenCalled();
  // The work of the first tab never finishes, as its promise resolves on `end` alone; the name has
  // to be taken out by hand.
  held.clear(); // the tab crashed
  // Two tabs settle at once. Whichever comes second meets the lock or finds no record, hence a
  // single call to the server.
  expect(await Promise.all([second.settle(), openTab().settle()])).toContain(true);
  expect(endSession.mock.calls).toEqual([['r1', undefined, 15]]);
  expect(recordStorage.read()).toEqual([]);
});

it('keeps the time of a stay that ended offline, for its own user, until the server has it', async () => {
  const records = openTab();
  endSession.mockImplementation(failsWith(0));
  records.keep(started).end(100);
  // The tab's own lock is let go after the failed call. Before that, `settle` would skip the
  // record.
  await settled();
  user.id = 'reza';
  expect(await records.settle()).toBe(false);
  user.id = 'sara';
  endSession.mockImplementation(failsWith(200)); // a network where one has to sign in first
  expect(await records.settle()).toBe(false);
  endSession.mockImplementation(accepted);
  expect(await records.settle()).toBe(true);
  // The first call comes from `end`, which sends no seconds; the two from `settle` send the stored
  // 100. The attempt as reza adds none.
  expect(endSession.mock.calls).toEqual([
    ['r1', undefined, undefined],
    ['r1', undefined, 100],
    ['r1', undefined, 100],
  ]);
  expect(await records.settle()).toBe(false);
});

it('gives up what the server finally refuses, without saying that it was saved', async () => {
  const records = openTab();
  recordStorage.put({ id: 'r1', userId: 'sara', seconds: 5 });
  endSession.mockImplementation(failsWith(404));
  // A refusal removes the record, yet `settle` answers true for 'accepted' alone.
  expect(await records.settle()).toBe(false);
  expect(recordStorage.read()).toEqual([]);
});

// The first case is no array. In the second, the slash breaks the id pattern, and -3.5 is floored
// to -4, then raised to 0.
it.each([
  ['{"id":"r1","seconds":3}', []],
  ['[{"id":"a/b","userId":"sara","seconds":3},{"id":"r2","userId":"sara","seconds":-3.5}]', [0]],
  ['nonsense', []],
])('reads %s with care', (kept, seconds) => {
  localStorage.setItem('ketavo_room_session', kept);
  expect(recordStorage.read().map(record => record.seconds)).toEqual(seconds);
});

it('writes down the time every 15 s, also when the hidden page ticks once a minute', async () => {
  const record = openTab().keep(started);
  const kept = () => recordStorage.read()[0]?.seconds;
  for (const seconds of [1, 14]) {
    await vi.advanceTimersByTimeAsync(1000);
    record.count(seconds);
  }
  // 1 and 14 both lie less than 15 above the saved 0, so storage still has the 0 that `keep`
  // wrote.
  expect(kept()).toBe(0);
  await vi.advanceTimersByTimeAsync(60_000);
  record.count(62);
  expect(kept()).toBe(62);
});
