import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EMPTY, of, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RoomMemberPage } from '#contract/rooms';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NetworkHealth } from '#app/core/phone/network-health';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { StudyService } from '#app/features/study/study-service';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { ActiveRoomSession, type RoomSessionRoom } from './active-room-session';
import type { KeptRecord } from './record-storage';
import { RoomStudyRecords } from './room-study-records';

/**
 * isMine must be true, since enter() ignores a room that the student is no member of.
 */
const room = { id: 'a', isMine: true, onlineCount: 1 } as RoomSessionRoom;
const other = { ...room, id: 'b' };
const member = (userId: string, isOnline = true) => ({ userId, fullName: userId, isOnline });

/** What the server was asked to start, to be answered by hand. */
let starts: (Subject<unknown> & { asked: unknown })[];
const ended = vi.fn<(id: string, seconds: number) => void>();
/**
 * Each handle remembers the id it was kept under, so ended shows which record was closed and not
 * just that one was.
 */
const keep = vi.fn(({ id }: KeptRecord) => ({
  count: () => {},
  end: (seconds: number) => ended(id, seconds),
}));
/**
 * False means that no time was saved, so by default no toast is due.
 */
const settleRecords = vi.fn(async () => false);
const toast = vi.fn();
const enterRoom = vi.fn(() => new Promise(() => {})); // the live connection hangs
const exitRoom = vi.fn();
const user = signal<{ id: string } | null>(null);
const disconnectHub = vi.fn();
const events = {
  presenceUpdates$: new Subject<unknown>(),
  memberJoined$: new Subject<unknown>(),
  memberLeft$: new Subject<unknown>(),
  roomAccessDenied$: new Subject<unknown>(),
  roomClosed$: new Subject<unknown>(),
  roomChanged$: new Subject<{ roomId: string }>(),
  missed$: new Subject<void>(),
};
/** The line is good again. */
const back = new Subject<void>();
/**
 * The async form also lets promises settle between timers, which settleLeftover() needs before it
 * can show its toast.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** Lets what is loaded be asked for. */
const settle = () => TestBed.tick();
/**
 * Differs from the random id that the session proposes, so a test can tell whether a record was
 * ended under the server's id or under the proposed one.
 */
const startAnswer = { id: 'record' };

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  starts = [];
  user.set({ id: 'sara' });
  const client = { ...events, connected: signal(true), enterRoom, exitRoom, disconnectHub };
  const api = {
    leaveDailyRoom: () => EMPTY,
    getRoom: (id: string) => of({ room: { id, displayTitle: 'فیزیک' } }),
    // Two pages, so that the list is complete only if the session follows nextCursor. 'mina' is
    // offline and must not appear among the members.
    getMembers: (_: string, cursor: string | null) =>
      of(
        cursor
          ? { items: [member('omid'), member('mina', false)], hasMore: false, nextCursor: null }
          : { items: [member('sara')], hasMore: true, nextCursor: 'next' },
      ),
  };
  const startRoomSession = (...asked: unknown[]) => {
    // Every call gets a subject of its own, with its arguments as asked: the room, the seconds so
    // far and the proposed record id. starts.length therefore counts the tries.
    starts.push(Object.assign(new Subject(), { asked }));
    return starts.at(-1);
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: RoomsApi, useValue: api },
      { provide: StudyRoomClient, useValue: client },
      { provide: StudyService, useValue: { startRoomSession } },
      { provide: AuthSessionService, useValue: { user } },
      { provide: NetworkHealth, useValue: { back } },
      { provide: NotificationCenterService, useValue: { toast } },
      {
        provide: RoomStudyRecords,
        useValue: { settle: settleRecords, keep },
      },
    ],
  });
});
afterEach(() => void vi.useRealTimers());

it('holds one room, with its clock by the wall and the people who are there', async () => {
  const session = TestBed.inject(ActiveRoomSession);
  session.enter({ ...room, isMine: false });
  expect(session.isActive()).toBe(false);
  session.enter(room);
  expect([session.isActive(), starts[0]?.asked]).toEqual([true, ['a', 0, expect.any(String)]]); // without a live connection
  starts[0]!.next(startAnswer);
  settle();
  const people = () => session.members().map(({ userId }) => userId);
  expect(people()).toEqual(['sara', 'omid']);
  // 'omid' is in the list already and must not appear twice. 'ali' enters another room and is
  // ignored.
  events.memberJoined$.next({ roomId: 'a', userId: 'omid', fullName: '' });
  events.memberJoined$.next({ roomId: 'a', userId: 'reza', fullName: '' });
  events.memberJoined$.next({ roomId: 'b', userId: 'ali', fullName: '' });
  events.memberLeft$.next({ roomId: 'a', userId: 'sara' });
  // The count is shown as the server reports it, and is not derived from the two members listed.
  events.presenceUpdates$.next({ roomId: 'a', count: 7 });
  expect([people(), session.members()[1]!.fullName, session.room()!.onlineCount]).toEqual([
    ['omid', 'reza'],
    '؟',
    7,
  ]);

  vi.setSystemTime(Date.now() + 3_600_000); // the phone slept
  // Moving the system time fires no timers, so one tick has to catch up with the whole hour: 3601
  // seconds make 1 hour, 60 % 60 = 0 minutes and 1 second. A clock that added one per tick would
  // show 00:00:01.
  await wait(1000);
  expect(session.timer()).toBe('01:00:01');
  session.minimize();
  // Entering the room that is already active just brings the overlay back: no new record is asked
  // for, and the clock runs on.
  session.enter(room);
  expect([session.minimized(), session.seconds(), starts.length]).toEqual([false, 3601, 1]);
  // Another room ends the first session before its own begins, so the record closes with 3601
  // seconds and the new clock stands at 0.
  session.enter(other);
  expect([ended.mock.calls, session.room()!.id, session.seconds()]).toEqual([[['record', 3601]], 'b', 0]);
});

it('keeps in its list who came while that was on its way', () => {
  // Held back by hand, so that somebody can join between the question and its answer.
  const answer = new Subject<RoomMemberPage>();
  vi.spyOn(TestBed.inject(RoomsApi), 'getMembers').mockReturnValue(answer);
  const session = TestBed.inject(ActiveRoomSession);
  session.enter(room);
  settle();
  events.memberJoined$.next({ roomId: 'a', userId: 'omid', fullName: '' });
  answer.next({ items: [], hasMore: false, nextCursor: null, total: 1, onlineCount: 0 });
  // The session gathers the pages with reduce, which gives nothing out before the source
  // completes.
  answer.complete();
  expect(session.members().map(({ userId }) => userId)).toEqual(['omid']);
});

it('ends a record at once that was opened too late, for whoever studied', async () => {
  const session = TestBed.inject(ActiveRoomSession);
  session.enter(room);
  await wait(20_000);
  // With no answer yet, exit() ends the record under the proposed id. The answer below then brings
  // the server's id, which has to be ended as well.
  session.exit();
  user.set(null);
  starts[0]!.next(startAnswer);
  // 20 is the length of the session when it was left, not the time at which the answer came.
  expect(ended).toHaveBeenLastCalledWith('record', 20);
  // The user id was noted on entry, so signing out in between does not lose whose record it is.
  expect([session.recordingFailed(), keep.mock.calls[0]![0].userId]).toEqual([false, 'sara']);
});

it('tries once more to open a record, says when that fails too, and counts all once the line is good', async () => {
  const session = TestBed.inject(ActiveRoomSession);
  session.enter(room);
  starts[0]!.error(new Error());
  // The session waits 4000 ms before its second try, and reports no failure while that one is
  // open.
  await wait(4000);
  expect([starts.length, session.recordingFailed()]).toEqual([2, false]);
  starts[1]!.error(new Error('refused'));
  // After the second failure no timer tries again, however long it takes, but the session itself
  // goes on.
  await wait(60_000);
  expect([starts.length, session.recordingFailed(), session.isActive()]).toEqual([2, true, true]);

  back.next();
  // The first signal has cleared recordingFailed and opened a try, so the second one must not open
  // another.
  back.next();
  const [, , recordId] = starts[0]!.asked as unknown[];
  // 4 + 60 seconds have passed, and the new try carries them all. It repeats the first record id,
  // so the tries ask for one and the same record.
  expect([starts.length, starts[2]!.asked]).toEqual([3, ['a', 64, recordId]]);
  starts[2]!.next(startAnswer);
  session.exit();
  expect([session.recordingFailed(), ended.mock.calls]).toEqual([false, [['record', 64]]]);
});

it('once the student has left opens no record any more, and ends what the server may have opened', async () => {
  const session = TestBed.inject(ActiveRoomSession);
  session.enter(room);
  starts[0]!.error(new Error());
  await wait(4000);
  starts[1]!.error(new Error());
  session.exit();
  const [, , recordId] = starts[0]!.asked as unknown[];
  // Both tries failed, yet the server may have opened the record, so it is ended under the
  // proposed id with the 4 seconds stayed.
  expect(ended.mock.calls).toEqual([[recordId, 4]]);
  back.next();
  // If exit() left recordingFailed set, the returning line would call openRecord(), which reads
  // the id of a room that is no longer there.
  await wait(0); // what a subscriber throws comes up here
  expect([session.recordingFailed(), starts.length]).toEqual([false, 2]);
});

// The columns are whether a screen of the rooms is open, whose page it shows, and the expected
// calls of exitRoom and disconnectHub. In the last row the page shows room 'a' itself, so the room
// stays joined and the connection stays up.
it.each([
  ['with no screen of the rooms open', false, null, 1, 1],
  ['with the list open', true, null, 1, 0],
  ['with its own page open', true, 'a', 0, 0],
])('leaves the live room %s', async (_, attached, pageRoomId, exits, disconnects) => {
  const session = TestBed.inject(ActiveRoomSession);
  session.pageAttached.set(attached);
  session.pageRoomId.set(pageRoomId);
  session.enter(room);
  session.exit();
  expect([exitRoom.mock.calls.length, disconnectHub.mock.calls.length]).toEqual([exits, disconnects]);
});

it.each([
  ['sign-out', () => TestBed.inject(SignOutHooks).run()],
  ['a ban', () => events.roomAccessDenied$.next({ roomId: 'a', reason: 'banned' })],
  ['the end of the room', () => events.roomClosed$.next({ roomId: 'a' })],
])('ends with %s', async (_, end) => {
  const session = TestBed.inject(ActiveRoomSession);
  session.enter(room);
  starts[0]!.next(startAnswer);
  // Not awaited even for the sign-out, so the session has to be over by the time the call returns.
  // No time has passed, hence 0 seconds.
  end();
  expect([session.isActive(), ended.mock.lastCall]).toEqual([false, ['record', 0]]);
});

it('says so only when time of an earlier session was saved', async () => {
  // The first value goes to the call that the constructor's effect makes, the second to the
  // explicit one below.
  settleRecords.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  const session = TestBed.inject(ActiveRoomSession);
  settle();
  // Gives the first call time to finish, or the missing toast would prove nothing.
  await wait(0);
  expect(toast).not.toHaveBeenCalled();
  await session.settleLeftover();
  expect(toast).toHaveBeenCalledTimes(1);
});

it('settles what was left open for whoever signs in', () => {
  // Signed out before the session is created, so its effect runs without a user and must leave the
  // records alone.
  user.set(null);
  TestBed.inject(ActiveRoomSession);
  settle();
  expect(settleRecords).not.toHaveBeenCalled();
  user.set({ id: 'sara' });
  settle();
  expect(settleRecords).toHaveBeenCalledTimes(1);
});

it('follows its host in what the room is called', async () => {
  const session = TestBed.inject(ActiveRoomSession);
  session.enter(room);
  events.roomChanged$.next({ roomId: 'a' });
  // Longer than the pause before the room is asked for again, which is built on 600 ms. The title
  // shown then comes from displayTitle in the answer.
  await wait(1000);
  expect(session.room()?.title).toBe('فیزیک');
});

it('ends what a lost request has left open as soon as the line is good again', () => {
  TestBed.inject(ActiveRoomSession);
  settle();
  // This call comes from the effect for the signed-in student. The next one comes from the line
  // being back, though no room was entered.
  expect(settleRecords).toHaveBeenCalledTimes(1);
  back.next();
  expect(settleRecords).toHaveBeenCalledTimes(2);
});
