/*
 * Tests the state of a room's page: its member pages, its live events, and leaving and coming
 * back. Each API call pushes a subject, so the lists count the requests and let a test answer one
 * late or with an error. open() makes a state in an injector of its own and binds room a, and
 * close() destroys it as leaving the page would. openLoaded() also answers the first detail and
 * the first member page. Timers are faked, and requests are seen only after settle().
 */
import { HttpErrorResponse } from '@angular/common/http';
import { createEnvironmentInjector, EnvironmentInjector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { RoomsApi } from '../rooms-api';
import { StudyRoomClient } from '../study-room-client';
import { RoomDetailState } from './room-detail-state';

type Answer = Subject<unknown>;
let details: Answer[];
/**
 * Each subject carries the cursor it was asked with, so a test can tell which page was wanted.
 */
let pages: (Answer & { cursor?: string | null })[];
/**
 * What the scroll memory answers when asked whether the student arrived by going back.
 */
let back: boolean;
const user = signal<{ id: string } | null>(null);
const newEvents = () => ({
  presenceUpdates$: new Subject<unknown>(),
  memberJoined$: new Subject<unknown>(),
  memberLeft$: new Subject<unknown>(),
  roomAccessDenied$: new Subject<unknown>(),
  roomClosed$: new Subject<unknown>(),
  roomChanged$: new Subject<unknown>(),
  missed$: new Subject<void>(),
});
let events: ReturnType<typeof newEvents>;

const member = (userId: string, isOnline = false) => ({ userId, fullName: userId, isOnline });
/**
 * The preview has one member, who is shown until a page of members arrives.
 */
const detailOf = (title: string) => ({
  room: { id: 'a', title },
  permissions: ['Invite'],
  isMember: true,
  memberTotal: 25,
  onlineCount: 1,
  memberPreview: [member('first')],
});
const pageOf = (ids: string[], nextCursor: string | null) => ({
  items: ids.map(id => member(id)),
  nextCursor,
  total: 25,
  onlineCount: 1,
});
/** Lets what is loaded be asked for. */
const settle = () => TestBed.tick();
/** A new page for the room, as Angular makes it. */
const open = () => {
  // A child injector can be destroyed alone, while the root services live on for the page that is
  // opened next.
  const page = createEnvironmentInjector([RoomDetailState], TestBed.inject(EnvironmentInjector));
  const state = page.get(RoomDetailState);
  state.bind('a');
  settle();
  return Object.assign(state, { close: () => page.destroy() });
};
const openLoaded = () => {
  const state = open();
  details.at(-1)!.next(detailOf('ریاضی'));
  settle();
  pages.at(-1)!.next(pageOf(['first', 'second'], 'page 1'));
  // A completed subject ignores further values, so a test that wants to deliver other members
  // needs a new request.
  pages.at(-1)!.complete();
  return state;
};
const ids = (state: RoomDetailState) => state.members().map(({ userId }) => userId);

beforeEach(() => {
  vi.useFakeTimers();
  [details, pages, back] = [[], [], false];
  user.set({ id: 'sara' });
  events = newEvents();
  const getRoom = () => {
    details.push(new Subject());
    return details.at(-1);
  };
  const getMembers = (_: string, cursor: string | null) => {
    pages.push(Object.assign(new Subject(), { cursor }));
    return pages.at(-1);
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: RoomsApi, useValue: { getRoom, getMembers } },
      { provide: StudyRoomClient, useValue: events },
      { provide: ScrollMemory, useValue: { arrivedByBack: () => back } },
      { provide: AuthSessionService, useValue: { user } },
    ],
  });
});
afterEach(() => void vi.useRealTimers());

it('shows the first members at once, and pages whose beginning it has learnt', () => {
  const state = open();
  details[0]!.next(detailOf('ریاضی'));
  settle();
  expect([ids(state), state.membersLoading(), state.can('Invite'), state.can('Manage')]).toEqual([
    ['first'],
    true,
    true,
    false,
  ]);
  pages[0]!.next(pageOf(['first'], 'page 1'));
  const show = (page: number) => {
    state.loadMembers(page);
    settle();
  };
  // Page 2 has no known cursor yet and -1 is no page, so neither leads to a request.
  show(2);
  show(-1);
  expect(pages).toHaveLength(1);
  show(1);
  // Page 1 has been asked for with its cursor, but page 0 and its members stay until the answer is
  // there.
  expect([pages[1]!.cursor, ids(state), state.memberPage()]).toEqual(['page 1', ['first'], 0]);
  pages[1]!.next(pageOf(['eleventh'], null));
  expect([state.memberPage(), state.maxReachableMemberPage(), state.hasMoreMembers()]).toEqual([1, 1, false]);
  show(0);
  pages[2]!.error(new HttpErrorResponse({ status: 500 }));
  // The failure is told, while the members of page 1 stay on the screen.
  expect([ids(state), state.membersError() !== '']).toEqual([['eleventh'], true]);
  // Asks again for page 0, which failed, and not for page 1, which is still shown.
  state.retryMembers();
  settle();
  pages[3]!.next(pageOf(['first'], 'page 1'));
  expect([ids(state), state.membersError(), state.maxReachableMemberPage()]).toEqual([['first'], '', 1]);
});

it('leads to no page any more whose members have left', () => {
  const state = openLoaded();
  // The answer for page 1 makes page 2 reachable. Then page 0 comes without a next cursor, so all
  // that was learnt beyond it no longer holds.
  for (const [page, next] of [
    [1, 'page 2'],
    [0, null],
  ] as const) {
    state.loadMembers(page);
    settle();
    pages.at(-1)!.next(pageOf(['first'], next));
  }
  expect(state.maxReachableMemberPage()).toBe(0);
});

// On the first load a 404 means that there is no such room, and a 500 is an error. Once the room
// is shown, the same failures change nothing.
it.each([
  [404, true, false],
  [500, false, true],
])('a first load that fails with %d is told, a later one is not', (status, notFound, hasError) => {
  const state = open();
  details[0]!.error(new HttpErrorResponse({ status }));
  expect([state.notFound(), state.error() !== null]).toEqual([notFound, hasError]);
  const load = () => {
    state.load();
    settle();
  };
  load();
  details[1]!.next(detailOf('ریاضی'));
  load();
  details[2]!.error(new HttpErrorResponse({ status }));
  expect([state.notFound(), state.error(), state.room()?.title]).toEqual([false, null, 'ریاضی']);
});

it('follows who comes and goes, and loads anew after a lost connection', () => {
  const state = openLoaded();
  const online = () =>
    state
      .members()
      .filter(({ isOnline }) => isOnline)
      .map(({ userId }) => userId);
  const asked = () => {
    settle();
    return details.length;
  };
  // This member is in the list already and just goes online. The next one is new and is added with
  // a general name in place of the empty one, and the last belongs to another room.
  events.memberJoined$.next({ roomId: 'a', userId: 'second', fullName: '' });
  events.memberJoined$.next({ roomId: 'a', userId: 'third', fullName: '', role: null });
  events.memberJoined$.next({ roomId: 'b', userId: 'fourth', fullName: '' });
  expect([online(), state.members()[2]?.fullName]).toEqual([['second', 'third'], 'کاربر']);
  events.memberLeft$.next({ roomId: 'a', userId: 'second' });
  expect(online()).toEqual(['third']);
  // Twenty counts come at once. The number shown stays at 1 until 250 ms have passed, and then
  // takes the last count, 26.
  for (let count = 7; count <= 26; count++) events.presenceUpdates$.next({ roomId: 'a', count });
  expect(state.onlineCount()).toBe(1);
  vi.advanceTimersByTime(250);
  expect([state.onlineCount(), state.memberTotal()]).toEqual([26, 26]);
  // A lost connection leads to a new load without any waiting, unlike the changes of the room
  // below.
  events.missed$.next();
  expect(asked()).toBe(2);
  events.roomChanged$.next({ roomId: 'a' });
  // Two changes in a row lead to a single load, as the number of requests goes from 2 to 3.
  events.roomChanged$.next({ roomId: 'a' });
  vi.advanceTimersByTime(1_000);
  expect(asked()).toBe(3);
  // A change of another room leads to no load, even after the wait.
  events.roomChanged$.next({ roomId: 'b' });
  vi.advanceTimersByTime(1_000);
  expect(asked()).toBe(3);
  events.roomAccessDenied$.next({ roomId: 'a', reason: 'Banned' });
  expect(state.ejected()).toBe('شما از این اتاق حذف شده‌اید.');
});

it('an answer that was on its way takes nobody away who came meanwhile, and brings nobody back who went', () => {
  const state = openLoaded();
  events.memberJoined$.next({ roomId: 'a', userId: 'first', fullName: '' });
  state.load();
  settle();
  // From here on the events are newer than the load that is under way, whose answer still has
  // first online and second offline.
  events.memberLeft$.next({ roomId: 'a', userId: 'first' });
  events.memberJoined$.next({ roomId: 'a', userId: 'second', fullName: '' });
  events.presenceUpdates$.next({ roomId: 'a', count: 2 });
  vi.advanceTimersByTime(250);
  const items = [member('first', true), member('second')];
  pages.at(-1)!.next({ ...pageOf([], null), items });
  // The events win over the older answer: first is offline, second is online, and the count is 2
  // and not the 1 of the answer.
  expect([state.members(), state.onlineCount()]).toEqual([[member('first'), member('second', true)], 2]);
  state.load();
  settle();
  pages.at(-1)!.next({ ...pageOf([], null), items }); // a later answer knows it all
  // No event came after the second request, so its answer stands unchanged, with first online
  // again and a count of 1.
  expect([state.members(), state.onlineCount()]).toEqual([items, 1]);
});

it('sends strangers away from a room that they see, not from one that was never shown', () => {
  const state = open();
  const denied = () => {
    events.roomAccessDenied$.next({ roomId: 'a', reason: 'denied' });
    return state.ejected();
  };
  // Nothing of the room has been shown yet, so the refusal is not told as being sent away. The
  // same event after the detail has loaded is.
  expect(denied()).toBeNull();
  details.at(-1)!.next(detailOf('ریاضی'));
  expect(denied()).not.toBeNull();
});

it('shows the last state at once to who goes back within five minutes, once', () => {
  openLoaded().close();
  expect(open().detail()).toBeNull(); // by a link
  back = true;
  const state = open();
  // No request of this page was answered, so the members, the total and the reachable page 1 all
  // come from what was remembered.
  expect([ids(state), state.memberTotal(), state.maxReachableMemberPage()]).toEqual([
    ['first', 'second'],
    25,
    1,
  ]);
  // The page before has taken the snapshot, and it can be had only once.
  expect(open().detail()).toBeNull();
  state.close();
  // The limit itself is already too late: a snapshot has to be younger than 300000 ms.
  vi.advanceTimersByTime(300_000);
  expect(open().detail()).toBeNull();
});

it('keeps nothing for the next user, not even from a page that closes after the sign-out', () => {
  openLoaded().close();
  // Stays open during the sign-out, while the page before it closed and could leave its state
  // behind.
  const last = openLoaded();
  void TestBed.inject(SignOutHooks).run();
  user.set(null);
  // Closes when there is no user any more, so it must not store what sara saw; omid would
  // otherwise find it on going back.
  last.close();
  user.set({ id: 'omid' });
  back = true;
  expect(open().detail()).toBeNull();
});
