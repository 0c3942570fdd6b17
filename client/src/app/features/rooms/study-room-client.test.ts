/*
 * Drives StudyRoomClient over a scripted hub whose reachability, state and events the tests set
 * themselves. The client, the hub and the sign-in flag are made anew before each test, and a fake
 * clock triggers heartbeats and restarts. What the client sends is read from the log of `invoke`,
 * what it tells its users from `connected` and the subjects.
 */
import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HubConnectionFactory } from '#app/core/live/hub-connection-factory';
import { ScriptedHub } from '#app/core/live/testing/scripted-hub';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { StudyRoomClient } from './study-room-client';

let hub: ScriptedHub;
let client: StudyRoomClient;
let isSignedIn: boolean;
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Empties the log as it reads, so a check sees just the calls since the one before. 'JoinRoom a'
 * is the method and its argument joined by a space.
 */
const calls = () => hub.invoke.mock.calls.splice(0).map(args => args.join(' '));

beforeEach(() => {
  // The fake clock also moves on with real time, so an await on a timer does not hang.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  isSignedIn = true;
  hub = new ScriptedHub();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthSessionService, useValue: { isAuthenticated: () => isSignedIn } },
      { provide: HubConnectionFactory, useValue: { create: async () => hub } },
    ],
  });
  client = TestBed.inject(StudyRoomClient);
});
afterEach(() => void vi.useRealTimers());

it('joins every room that was not left again whenever the connection comes back, and tells of it', async () => {
  expect(client.connected()).toBe(true);
  expect(await client.enterRoom('a')).toBe(true);
  // A set, because both the callback for a new connection and `enterRoom` itself may join the
  // room.
  expect(new Set(calls())).toEqual(new Set(['JoinRoom a']));
  const back = vi.fn();
  client.missed$.subscribe(back);
  hub.state = 'Reconnecting';
  hub.handlers.get('reconnecting')!();
  expect(client.connected()).toBe(false);
  // The room is remembered though nothing can be sent; the false says that it is not joined yet.
  expect(await client.enterRoom('b')).toBe(false);
  expect(await client.enterRoom('c')).toBe(false);
  // Takes c out of the remembered rooms, so it is missing from the joins after the reconnect.
  await client.exitRoom('c');
  expect(calls()).toEqual([]);
  hub.state = 'Connected';
  hub.handlers.get('reconnected')!();
  await wait(0);
  // `missed$` fires once for a and once for b: a new connection marks every remembered room as
  // behind, and a successful join clears the mark.
  expect([calls().sort(), client.connected(), back.mock.calls.length]).toEqual([
    ['JoinRoom a', 'JoinRoom b'],
    true,
    2,
  ]);
  await client.exitRoom('a');
  expect(calls()).toEqual(['LeaveRoom a']);
});

it('keeps trying to start, and after a close comes back only for a room', async () => {
  hub.isReachable = false;
  expect(await client.enterRoom('a')).toBe(false);
  expect(client.connected()).toBe(false);
  await wait(3_000);
  hub.isReachable = true;
  await wait(8_000);
  expect([calls(), client.connected()]).toEqual([['JoinRoom a'], true]);
  // Room a is still entered, so the connection restarts. After `exitRoom` no room is left, and the
  // second drop is final.
  hub.drop();
  await wait(3_000);
  expect(hub.state).toBe('Connected');
  await client.exitRoom('a');
  hub.drop();
  await wait(120_000);
  expect(hub.state).toBe('Disconnected');
});

it('tells what may have been missed in a room that was joined late', async () => {
  const missed = vi.fn();
  client.missed$.subscribe(missed);
  hub.isReachable = false;
  await client.enterRoom('a');
  hub.isReachable = true;
  await wait(3_000);
  // The join of a failed at first, which marked it as behind; the late join then tells of it once.
  expect([calls(), missed.mock.calls.length]).toEqual([['JoinRoom a'], 1]);

  await client.enterRoom('b'); // at once
  expect(missed).toHaveBeenCalledTimes(1);
  // A rejected join marks c as behind. The next heartbeat, at most 30 s away, joins it again.
  hub.invoke.mockRejectedValueOnce(new Error('busy'));
  expect(await client.enterRoom('c')).toBe(false);
  await wait(30_000);
  expect(missed).toHaveBeenCalledTimes(2);
});

it('shows that it is alive, until it is let go', async () => {
  await client.connectHub();
  // Beats fall at 30 s and 60 s; the extra 500 ms keeps the second one inside the wait.
  await wait(60_500);
  expect(calls()).toEqual(['Heartbeat', 'Heartbeat']);
  await client.disconnectHub();
  await wait(60_500);
  expect([calls(), hub.state]).toEqual([[], 'Disconnected']);
});

it('leaves nothing of one user to the next', async () => {
  await client.enterRoom('a');
  // The client registered `disconnectHub` as a hook when it was built. That call forgets the rooms
  // before it waits for the hub to stop.
  void TestBed.inject(SignOutHooks).run();
  isSignedIn = false;
  await client.connectHub();
  expect(hub.state).toBe('Disconnected');
  isSignedIn = true;
  // Throws away the calls of the first user, so that the empty list below proves that room a is
  // not joined again.
  calls();
  await client.connectHub();
  expect([hub.state, calls()]).toEqual(['Connected', []]);
});

it('fills in what an event leaves out', async () => {
  await client.connectHub();
  const [joined, denied] = [vi.fn(), vi.fn()];
  client.memberJoined$.subscribe(joined);
  client.roomAccessDenied$.subscribe(denied);
  hub.push('MemberJoined', 'a', { userId: 'omid', fullName: 'امید' });
  hub.push('RoomAccessDenied', 'a');
  // The event carried no role and no reason; the client puts null and 'denied' in their place.
  expect(joined).toHaveBeenCalledWith({ roomId: 'a', userId: 'omid', fullName: 'امید', role: null });
  expect(denied).toHaveBeenCalledWith({ roomId: 'a', reason: 'denied' });
});

it('connects anew at once when it was let go while it started', async () => {
  const first = client.enterRoom('a');
  // Not awaited: the rooms and the start under way are forgotten at once, so entering b begins a
  // new start while the old one is still pending. The old one then finds that it is no longer
  // current and changes nothing.
  const gone = client.disconnectHub();
  expect(await client.enterRoom('b')).toBe(true);
  await Promise.all([first, gone]);
  expect([client.connected(), new Set(calls())]).toEqual([true, new Set(['JoinRoom b'])]);
});
