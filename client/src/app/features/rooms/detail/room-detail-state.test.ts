import { HttpErrorResponse } from '@angular/common/http';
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
let pages: (Answer & { cursor?: string | null })[];
let back: boolean;
let isSignedIn: boolean;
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
/** A new page for the room, as Angular makes it. */
const open = () => {
  const state = TestBed.runInInjectionContext(() => new RoomDetailState());
  state.bind('a');
  return state;
};
const openLoaded = () => {
  const state = open();
  details.at(-1)!.next(detailOf('ریاضی'));
  pages.at(-1)!.next(pageOf(['first', 'second'], 'page 1'));
  pages.at(-1)!.complete();
  return state;
};
const ids = (state: RoomDetailState) => state.members().map(({ userId }) => userId);

beforeEach(() => {
  vi.useFakeTimers();
  [details, pages, back, isSignedIn] = [[], [], false, true];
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
      { provide: AuthSessionService, useValue: { isAuthenticated: () => isSignedIn } },
    ],
  });
});
afterEach(() => void vi.useRealTimers());

it('shows the first members at once, and pages whose beginning it has learnt', () => {
  const state = open();
  details[0]!.next(detailOf('ریاضی'));
  expect([ids(state), state.membersLoading(), state.can('Invite'), state.can('Manage')]).toEqual([
    ['first'],
    true,
    true,
    false,
  ]);
  state.loadMembers();
  pages[0]!.next(pageOf(['first'], 'page 1'));
  pages[0]!.complete();
  state.loadMembers(false, 2);
  state.loadMembers(false, -1);
  expect(pages).toHaveLength(1);
  state.loadMembers();
  expect(pages[1]!.cursor).toBe('page 1');
  pages[1]!.next(pageOf(['eleventh'], null));
  pages[1]!.complete();
  expect([state.memberPage(), state.maxReachableMemberPage(), state.hasMoreMembers()]).toEqual([1, 1, false]);
  state.loadMembers(false, 0);
  pages[2]!.error(new HttpErrorResponse({ status: 401 }));
  expect([ids(state), state.membersError()]).toEqual([['eleventh'], '']);
});

it.each([
  [404, true, false],
  [500, false, true],
])('a first load that fails with %d is told, a later one is not', (status, notFound, hasError) => {
  const state = open();
  details[0]!.error(new HttpErrorResponse({ status }));
  expect([state.notFound(), state.error() !== null]).toEqual([notFound, hasError]);
  state.load();
  details[1]!.next(detailOf('ریاضی'));
  state.load();
  details[2]!.error(new HttpErrorResponse({ status }));
  expect([state.notFound(), state.error(), state.room()?.title]).toEqual([false, null, 'ریاضی']);
});

it('lets the newest of several loads win', () => {
  const state = openLoaded();
  state.load();
  state.load();
  details[2]!.next(detailOf('جدید'));
  details[1]!.next(detailOf('قدیم'));
  expect(state.room()?.title).toBe('جدید');
});

it('follows who comes and goes, and loads anew after a lost connection', () => {
  const state = openLoaded();
  const online = () =>
    state
      .members()
      .filter(({ isOnline }) => isOnline)
      .map(({ userId }) => userId);
  events.memberJoined$.next({ roomId: 'a', userId: 'second', fullName: '' });
  events.memberJoined$.next({ roomId: 'a', userId: 'third', fullName: '', role: null });
  events.memberJoined$.next({ roomId: 'b', userId: 'fourth', fullName: '' });
  expect([online(), state.members()[2]?.fullName]).toEqual([['second', 'third'], 'کاربر']);
  events.memberLeft$.next({ roomId: 'a', userId: 'second' });
  expect(online()).toEqual(['third']);
  for (let count = 1; count <= 20; count++) events.presenceUpdates$.next({ roomId: 'a', count });
  expect(state.onlineCount()).toBe(1);
  vi.advanceTimersByTime(250);
  expect(state.onlineCount()).toBe(20);
  events.missed$.next();
  expect(details).toHaveLength(2);
  events.roomChanged$.next({ roomId: 'a' });
  events.roomChanged$.next({ roomId: 'a' });
  vi.advanceTimersByTime(1_000);
  events.roomChanged$.next({ roomId: 'b' });
  vi.advanceTimersByTime(1_000);
  expect(details).toHaveLength(3);
  events.roomAccessDenied$.next({ roomId: 'a', reason: 'Banned' });
  expect(state.ejected()).toBe('شما از این اتاق حذف شده‌اید.');
});

it('shows the last state at once to who goes back within five minutes, once', () => {
  openLoaded().ngOnDestroy();
  expect(open().detail()).toBeNull(); // by a link
  back = true;
  const state = open();
  expect([ids(state), state.memberTotal()]).toEqual([['first', 'second'], 25]);
  expect(open().detail()).toBeNull();
  state.ngOnDestroy();
  vi.advanceTimersByTime(300_000);
  expect(open().detail()).toBeNull();
});

it('keeps nothing for the next user, not even from a page that closes after the sign-out', () => {
  openLoaded().ngOnDestroy();
  const last = openLoaded();
  void TestBed.inject(SignOutHooks).run();
  isSignedIn = false;
  last.ngOnDestroy();
  isSignedIn = true;
  back = true;
  expect(open().detail()).toBeNull();
});
