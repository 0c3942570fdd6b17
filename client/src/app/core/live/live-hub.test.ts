/*
 * Drives the hub through starts, stops and losses with scripted connections in place of SignalR's.
 * The factory is replaced, so each connection made lands in `connections`, where a test can cut it
 * off or push events through it. Timers are fake, so that the waits before a restart pass at once.
 */
import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AuthSessionService } from '../session/auth-session-service';
import { SignOutHooks } from '../session/sign-out-hooks';
import { HubConnectionFactory } from './hub-connection-factory';
import { LiveHub, type LiveHubRules } from './live-hub';
import { ScriptedHub } from './testing/scripted-hub';

interface Events {
  said: [words: string];
}

/** All that were made, the newest last. */
let connections: ScriptedHub[];
/**
 * An injector of its own, so that a test can destroy the hub's owner and leave the rest of the
 * test bed alive.
 */
let owner: EnvironmentInjector;
const newest = () => connections.at(-1)!;
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const makeHub = (rules?: LiveHubRules) =>
  runInInjectionContext(owner, () => new LiveHub<Events>('voice', rules));

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  connections = [];
  const create = async () => {
    connections.push(new ScriptedHub());
    return newest();
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthSessionService, useValue: { isAuthenticated: () => true } },
      { provide: HubConnectionFactory, useValue: { create } },
    ],
  });
  owner = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
});
afterEach(() => void vi.useRealTimers());

it('is started once, however many ask, and not while it is getting itself back', async () => {
  const hub = makeHub();
  // The second call gets the promise of the first, so one connection is made and started once.
  expect(await Promise.all([hub.start(), hub.start()])).toEqual([true, true]);
  // In any state but `Disconnected` a start only reports whether the hub is connected, and the
  // handler has just set that to false.
  newest().state = 'Reconnecting';
  newest().handlers.get('reconnecting')!();
  expect(await hub.start()).toBe(false);
  expect([connections.length, newest().start.mock.calls.length]).toEqual([1, 1]);
});

it('can be stopped while it starts, and started anew at once', async () => {
  const hub = makeHub();
  const said = vi.fn();
  hub.on('said', said);
  const first = hub.start();
  // Stops while the connection is still being built. The first start then finds that its run is
  // over and gives false without starting what it got, and events from that connection are
  // dropped.
  const stopped = hub.stop();
  const second = hub.start();
  await stopped;
  expect([await first, await second, hub.connected()]).toEqual([false, true, true]);
  const [old, current] = connections;
  old!.push('said', 'old');
  current!.push('said', 'new');
  expect(said.mock.calls).toEqual([['new']]);
  expect(old!.start).not.toHaveBeenCalled();
});

// The last number counts starts. With `always` it is 3: the failed one, the one after it, and the
// one after the close. With a restart after a failed start only, the close adds none, which leaves
// 2.
it.each([
  ['always', undefined, 3],
  ['never', () => false, 1],
  ['after a failed start only', (after: string) => after === 'failed start', 2],
])('comes back by itself: %s', async (_, restarts, starts) => {
  const lost = vi.fn();
  const hub = makeHub({ ...(restarts && { restarts }), lost });
  const started = hub.start();
  await Promise.resolve();
  // The connection is made but not started yet, so this makes the very first start fail.
  newest().isReachable = false;
  expect(await started).toBe(false);
  newest().isReachable = true;
  await wait(3_000);
  newest().drop();
  expect(lost).toHaveBeenCalledWith(true);
  await wait(3_000);
  // One connection has all the starts, as the hub keeps it after a failure or a close and starts
  // it again.
  expect(newest().start).toHaveBeenCalledTimes(starts);
});

it.each([
  ['sign-out', () => TestBed.inject(SignOutHooks).run()],
  ['the end of its owner', () => owner.destroy()],
])('closes with %s', async (_, end) => {
  const hub = makeHub();
  await hub.start();
  // Not awaited: a stop marks the hub as not connected and asks the connection to stop before it
  // first waits.
  end();
  expect([hub.connected(), newest().state]).toEqual([false, 'Disconnected']);
});
