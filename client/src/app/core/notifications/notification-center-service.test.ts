/*
 * Runs the notification center with its own list, dedupe and hub logic, and replaces only what
 * lies at the edges: HTTP, the hub connection, the session and the network state. A test acts on
 * the center, then answers the open requests by hand in the order it wants, which is how late and
 * crossing answers are produced. What the user would see is read through state(), where 'c* a'
 * means that c is unread and a is read, followed by the unread count.
 */
import { HttpErrorResponse, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { networkErrorText } from '../api/error-texts';
import { HubConnectionFactory } from '../live/hub-connection-factory';
import { ScriptedHub } from '../live/testing/scripted-hub';
import { NativeBridgeService } from '../phone/native-bridge-service';
import { AuthSessionService } from '../session/auth-session-service';
import { SignOutHooks } from '../session/sign-out-hooks';
import { NotificationCenterService } from './notification-center-service';
import type { NotificationItem } from './notification-item';
import { toastRequestError } from './toasts';

const note = (id: string, isRead = false): NotificationItem => ({
  id,
  type: 'level.up',
  title: id,
  body: '',
  isRead,
  createdAt: '2026-11-10T12:00:00Z',
  actionUrl: null,
});
const ok = (data: unknown) => ({ success: true, data });

let hub: ScriptedHub;
let center: NotificationCenterService;
let http: HttpTestingController;
/**
 * These two objects outlive a single test, so beforeEach sets back the signals that tests change.
 */
const session = { isAuthenticated: signal(true), accessTokenFresh: async () => '', getAccessToken: () => '' };
const network = { online: signal(true), weak: signal(false) };

beforeEach(() => {
  // The clock can be moved by hand but also runs on with real time, so that waiting code is not
  // stuck.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  hub = new ScriptedHub();
  session.isAuthenticated.set(true);
  network.online.set(true);
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthSessionService, useValue: session },
      { provide: NativeBridgeService, useValue: network },
      { provide: HubConnectionFactory, useValue: { create: async () => hub } },
    ],
  });
  center = TestBed.inject(NotificationCenterService);
  http = TestBed.inject(HttpTestingController);
});

// The document outlives a test, and so do the listeners the hub puts on it. After disconnect()
// they find nobody to tell and do nothing in later tests.
afterEach(async () => {
  await center.disconnect();
  vi.useRealTimers();
});

/**
 * The path has to end exactly here, so '' finds the list but not '/unread-count'. It fails unless
 * exactly one such request is open, and a request once found no longer counts as open.
 */
const request = (path: string) =>
  http.expectOne(({ url }) => url.split('?')[0]!.endsWith(`/notifications${path}`));
const state = () => [
  center
    .items()
    .map(({ id, isRead }) => (isRead ? id : `${id}*`))
    .join(' '),
  center.unreadCount(),
];

/**
 * Fewer items than the 30 asked for make the list whole, so no request for the count follows.
 */
function list(...items: NotificationItem[]) {
  center.load();
  request('').flush(ok(items));
}

describe('the list', () => {
  it('takes back one refused edit and nothing that happened meanwhile', async () => {
    list(note('b'), note('a'));
    await center.connect();
    center.markRead('a');
    center.remove('b');
    // Two edits are still unanswered, so the 3 is ignored. The count is worked out instead: 2
    // unread, less one read, less one removed, plus the new one gives 1.
    hub.push('notification', { ...note('c'), unreadCount: 3 });
    expect(state()).toEqual(['c* a', 1]);

    request('/a/read').flush({ success: false });
    expect(state()).toEqual(['c* a*', 2]);
    // Only the removal is undone: b returns to its old place below c, which arrived in between.
    request('/b').flush(null, { status: 503, statusText: '' });
    expect(state()).toEqual(['c* b* a*', 3]);
  });

  it('is not set back by a list that was asked for before an edit', () => {
    list(note('b'), note('a'));
    center.load();
    const late = request('');
    center.markRead('a');
    request('/a/read').flush(ok(1));
    // This list was asked for at time 0 and the edit was confirmed at time 2, so replace() keeps
    // the edit and lays it over the old answer.
    late.flush(ok([note('b'), note('a')]));
    expect(state()).toEqual(['b* a', 1]);
  });

  it('shows the count of the server, and lists anew what was read or has arrived elsewhere', async () => {
    list(note('b'), note('a'));
    center.refreshUnreadCount();
    // Zero is less than the two unread items in the list, so the list counts as outdated and is
    // loaded again.
    request('/unread-count').flush(ok(0));
    expect(center.unreadCount()).toBe(0);
    request('').flush(ok([note('b', true), note('a', true)]));
    expect(state()).toEqual(['b a', 0]);
    center.refreshUnreadCount();
    // One unread in a whole list that shows none means that something arrived elsewhere.
    request('/unread-count').flush(ok(1));
    request('').flush(ok([note('c'), note('b', true), note('a', true)]));
    expect(state()).toEqual(['c* b a', 1]);
  });

  it('asks for the count when it may not hold all, and again when the answer is outdated', () => {
    center.load(2);
    // Two items for a limit of two may not be all, so the center asks for the count as well.
    request('').flush(ok([note('c'), note('b')]));
    const count = request('/unread-count');
    center.markRead('c');
    request('/c/read').flush(ok(6));
    // The edit was made after this count was asked for, so the 7 is not taken and a new request
    // goes out.
    count.flush(ok(7));
    request('/unread-count').flush(ok(6));
    expect(state()).toEqual(['c b*', 6]);
    center.markAllRead();
    expect(state()).toEqual(['c b', 0]);
    // Undoing the edit brings back both the unread mark of b and the count of 6, with no further
    // request.
    request('/read-all').error(new ProgressEvent('error'));
    expect(state()).toEqual(['c b*', 6]);
  });

  it('sends nothing for what is read already', () => {
    list(note('a', true));
    center.markRead('a');
    http.verify();
  });

  it('is loaded once the panel has been painted, unless that has closed by then', async () => {
    center.togglePanel();
    // Closing cancels the load that opening had put off until after the paint.
    center.togglePanel();
    await vi.advanceTimersByTimeAsync(100);
    http.verify();
    center.togglePanel();
    await vi.advanceTimersByTimeAsync(100);
    request('');
  });
});

it('forgets everything at sign-out, also what is still on its way', async () => {
  list(note('a'));
  await center.connect();
  hub.push('notification', { ...note('b'), unreadCount: 2 });
  center.togglePanel();
  center.load();
  const late = request('');

  // Not awaited, so the late answer and the push of c come right behind it. The answer belongs to
  // an earlier visit and is dropped, and the push no longer has a listener.
  void TestBed.inject(SignOutHooks).run();
  late.flush(ok([note('a')]));
  hub.push('notification', { ...note('c'), unreadCount: 3 });
  expect(state()).toEqual(['', 0]);
  expect([center.incoming(), center.panelOpen(), center.loading(), center.connected()]).toEqual([
    null,
    false,
    false,
    false,
  ]);
  expect(hub.stop).toHaveBeenCalled();
});

describe('the live connection', () => {
  it('shows each notification once, within a minute', async () => {
    await center.connect();
    hub.push('notification', { ...note('a'), unreadCount: 1 });
    expect(center.incoming()?.id).toBe('a');
    center.dismissIncoming();
    hub.push('notification', { ...note('a'), unreadCount: 1 });
    expect([center.incoming(), ...state()]).toEqual([null, 'a*', 1]);
    // Just past the 60 seconds an id is remembered: the toast shows again, but the list still
    // holds the item once.
    vi.setSystemTime(Date.now() + 61_000);
    hub.push('notification', { ...note('a'), unreadCount: 1 });
    expect([center.incoming()?.id, ...state()]).toEqual(['a', 'a*', 1]);
  });

  it('is restored after it never came about or was closed, with a new list', async () => {
    hub.isReachable = false;
    await center.connect();
    expect(center.connected()).toBe(false);
    hub.isReachable = true;
    await vi.advanceTimersByTimeAsync(2600);
    expect(center.connected()).toBe(true);
    // A first connection has missed nothing, so it loads no list; the one after the drop does.
    http.verify();

    hub.drop();
    await vi.advanceTimersByTimeAsync(2600);
    // Three starts: the one that failed, its retry, and the one after the drop.
    expect([center.connected(), hub.start.mock.calls.length]).toEqual([true, 3]);
    request('');
  });

  it('brings news to who signs in anew while the first one was still being made', async () => {
    const first = center.connect();
    // This drops the listener while the first start is under way, so the second connect() has to
    // set it again.
    await center.disconnect();
    await first;
    await center.connect();
    hub.push('notification', { ...note('a'), unreadCount: 1 });
    expect(center.incoming()?.id).toBe('a');
  });

  it('is not sought for while signed out', async () => {
    await center.connect();
    session.isAuthenticated.set(false);
    hub.drop();
    await center.connect();
    await vi.advanceTimersByTimeAsync(120_000);
    expect(hub.start).toHaveBeenCalledTimes(1);
  });

  it('is checked when the user comes back, at most every ten seconds', async () => {
    await center.connect();
    const comeBack = () => document.dispatchEvent(new Event('visibilitychange'));
    comeBack();
    comeBack();
    // Two returns led to one request. It asks for the count alone, as the panel is closed and no
    // load has failed.
    request('/unread-count').flush(ok(4));
    expect(center.unreadCount()).toBe(4);
    vi.setSystemTime(Date.now() + 10_000);
    comeBack();
    request('/unread-count');
  });
});

describe('a toast', () => {
  it('is not repeated within four seconds', () => {
    center.toast('ذخیره شد');
    const first = center.incoming();
    center.toast('ذخیره شد');
    expect(center.incoming()).toBe(first);
    expect(first).toMatchObject({ type: 'local', local: true, tone: 'info', isRead: true, body: '' });
    // The pause ends at exactly 4000 ms, since only a shorter time counts as a repeat.
    vi.setSystemTime(Date.now() + 4000);
    center.toast('ذخیره شد');
    expect(center.incoming()).not.toBe(first);
  });

  // An undefined body means that no toast was shown. Offline, toast() holds back only the network
  // text, so the 404 still appears.
  it.each([
    ['an ended session', 401, true, undefined],
    ['a lost network', 0, true, networkErrorText],
    ['a lost network that is known', 0, false, undefined],
    ['another failure that is known', 404, false, 'چیزی پیدا نشد.'],
  ])('about %s', (_, status, online, body) => {
    network.online.set(online);
    toastRequestError(center, 'نشد', new HttpErrorResponse({ status }));
    expect(center.incoming()?.body).toBe(body);
  });
});
