/*
 * Checks RoomListState through the requests it sends, with the real RoomsApi over a fake HTTP
 * backend and fake timers. Each test changes the filter or asks for pages, then takes the waiting
 * request with asked() and reads its query or answers it. A request that is taken leaves the
 * controller's list of open ones, so the check after each test fails on any that nobody expected.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { RoomListState } from './room-list-state';

let list: RoomListState;
let http: HttpTestingController;

/** The one request for rooms that waits for an answer. */
const asked = () => {
  // Effects run with the tick, and without it a changed signal would not have led to a request
  // yet. expectOne then throws on none and on two alike.
  TestBed.tick();
  return http.expectOne(({ url }) => url.includes('/rooms/v2'));
};
const addressOf = (request = asked()) => {
  // Called without an argument it takes the waiting request, which can then no longer be answered
  // through asked().
  const [, query] = request.request.urlWithParams.split('?');
  return decodeURIComponent(query ?? '');
};
const answer = (ids: string[], nextCursor: string | null = null) =>
  asked().flush({ success: true, data: { items: ids.map(id => ({ id })), nextCursor } });
const shown = () => list.items().map(({ id }) => id);

beforeEach(() => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  http = TestBed.inject(HttpTestingController);
  list = TestBed.inject(RoomListState);
});
afterEach(() => {
  http.verify();
  vi.useRealTimers();
});

it('asks only for what is set, and for no search of one letter', () => {
  list.ensureLoaded();
  list.ensureLoaded();
  expect(addressOf()).toBe('sort=popular&limit=20');
  // The cleaned text is one letter long, so the list is asked for again after the pause, but
  // without q.
  list.setSearch(' ز');
  vi.advanceTimersByTime(350);
  expect([addressOf(), list.searchIgnored(), list.filter().q]).toEqual(['sort=popular&limit=20', true, 'ز']);
  list.setSearch('زی');
  // The Arabic yeh typed here arrives as the Persian one in q, and the outer spaces are gone.
  list.setSearch(' زيست ');
  // One millisecond before the 350 ms pause ends, restart() drops the timer and asks at once.
  vi.advanceTimersByTime(349);
  list.restart();
  expect(addressOf()).toBe('sort=popular&limit=20&q=زیست');
  vi.advanceTimersByTime(1000);
  list.patchFilter({ tags: ['کنکور', 'تست'] });
  // Two changes before the next tick lead to one request that carries both.
  list.patchFilter({ hasCapacity: true, mine: true });
  expect(addressOf()).toBe('sort=popular&limit=20&q=زیست&hasCapacity=true&mine=true&tags=کنکور&tags=تست');
});

it('shows each room once, and old pages never in a newer list', () => {
  list.restart();
  answer(['a', 'b'], 'next');
  list.loadMore();
  // The second call comes while the page is on its way and must not ask again, or answer() would
  // find two requests.
  list.loadMore();
  answer(['b', 'c'], 'last');
  expect(shown()).toEqual(['a', 'b', 'c']);
  list.loadMore();
  // Taken before the filter changes, so that answer() further down finds just the request for the
  // new list.
  const late = asked();
  list.patchFilter({ sort: 'created' });
  TestBed.tick();
  expect(shown()).toEqual(['a', 'b', 'c']);
  // The old page answers while the new first page is loading, and listPage drops it by its filter
  // on loading().
  late.flush({ success: true, data: { items: [{ id: 'late' }], nextCursor: null } });
  expect(shown()).toEqual(['a', 'b', 'c']);
  answer(['d']);
  list.loadMore();
  expect([shown(), list.hasMore(), list.loadingMore()]).toEqual([['d'], false, false]);
});

it('begins anew when the server no longer knows the place, and keeps the rooms when a page fails', () => {
  list.restart();
  answer(['a'], 'next');
  list.loadMore();
  asked().flush(
    { success: false, errorCode: 'Room.CursorInvalid.Validation' },
    { status: 400, statusText: '' },
  );
  // The cursor error made listPage restart, so this request has no cursor, and no error shows
  // while it loads.
  expect([addressOf(), list.error()]).toEqual(['sort=popular&limit=20', null]);
  list.restart();
  answer(['a'], 'next');
  list.loadMore();
  asked().flush({}, { status: 500, statusText: '' });
  expect([shown(), list.error() === null]).toEqual([['a'], false]);
  list.refresh();
  // A failed first page empties the list, unlike the failed further page above, which left 'a' in
  // place.
  asked().flush({}, { status: 500, statusText: '' });
  expect([shown(), list.loaded(), list.refreshing()]).toEqual([[], true, false]);
});

it('loads again for the next user, also when the last one left during a load', () => {
  list.patchFilter({ sort: 'active' });
  asked();
  void TestBed.inject(SignOutHooks).run();
  // Lets the list notice that it is not wanted. Otherwise ensureLoaded() would set the signal back
  // to true before anything saw it change.
  TestBed.tick();
  list.ensureLoaded();
  expect(addressOf()).toBe('sort=popular&limit=20');
});
