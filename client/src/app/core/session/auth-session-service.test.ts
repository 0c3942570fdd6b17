/*
 * Plays whole sessions against a scripted server: starting, renewing the token, signing in and
 * out, and hearing other tabs. A test starts an app, sets off an action, then answers or refuses
 * the request it expects and looks at the signals, the storage and the route. Several apps started
 * in one test share the browser's storage, which is how a restart is played. Many checks are about
 * order, such as an answer that arrives after the session it was asked for has ended.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ScriptedPhone } from '../phone/testing/scripted-phone';
import { AuthTabSignal } from './auth-tab-signal';
import { pause, reza, sara, sessionOf, startApp, success } from './testing/session-fixture';
import { SignOutHooks } from './sign-out-hooks';

const REFRESH = '/identity/refresh';
const LOGOUT = '/identity/logout';
const keep = (user = sara) => localStorage.setItem('ketavo_user', JSON.stringify(user));
/**
 * Registers with the `SignOutHooks` of the current TestBed, so it is called after `startApp`. Its
 * call count shows how often a session was cleared away.
 */
const watchHooks = () => {
  const hook = vi.fn();
  TestBed.inject(SignOutHooks).register(hook);
  return hook;
};

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

describe('at the start', () => {
  it('a remembered user without a network is in, and signed in when the network comes back', async () => {
    keep();
    const { session, ...app } = startApp();
    // Creating the app is enough to rewrite the stored record without the full phone number;
    // nothing has been asked yet.
    expect(localStorage.getItem('ketavo_user')).not.toContain(sara.phone);
    const ready = session.initialize();
    await app.fail(REFRESH);
    await ready;
    expect([session.state(), session.isAuthenticated(), session.profileLoaded()]).toEqual([
      'offline',
      true,
      false,
    ]);
    expect(session.user()).toMatchObject({ phone: '*******4567', createdAt: '' });

    // The first event starts a refresh and the second finds it in flight, so one answer settles
    // both and no request is left at the end.
    dispatchEvent(new Event('online'));
    dispatchEvent(new Event('online'));
    await app.answer(REFRESH, sessionOf(sara));
    await pause();
    expect([session.state(), session.profileLoaded()]).toEqual(['signedIn', true]);
    expect(app.asked(REFRESH)).toBe(0);
  });

  it('a silent server holds up nobody for longer than six seconds, and may still answer', async () => {
    // The fake clock also moves on with real time, so the two checks, at 5900 and 6100 ms, keep
    // 100 ms to either side of the limit of 6000.
    vi.useFakeTimers({ shouldAdvanceTime: true });
    const { session, answer } = startApp();
    const ready = vi.fn();
    void session.initialize().then(ready);
    await vi.advanceTimersByTimeAsync(5900);
    expect(ready).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(200);
    expect(ready).toHaveBeenCalled();
    // The time limit ends the waiting, not the request: its answer still signs the user in.
    await answer(REFRESH, sessionOf(sara));
    await vi.waitFor(() => expect(session.state()).toBe('signedIn'));
    vi.useRealTimers();
  });

  // The first three statuses say nothing about the session, so the user stays, offline. A 401 ends
  // it, and its code decides the reason. `ended` drives the other checks too: hook, event and
  // stored user go together.
  it.each([
    [503, undefined, 'offline', null],
    [429, undefined, 'offline', null],
    [408, undefined, 'offline', null],
    [401, undefined, 'signedOut', 'expired'],
    [401, 'Identity.AccountSuspended', 'signedOut', 'suspended'],
    [401, 'Identity.AccountDeleted', 'signedOut', 'deleted'],
  ] as const)('a refresh answered with %s %s leaves the user %s', async (status, code, state, ended) => {
    keep();
    const { session, refuse, track } = startApp();
    const hook = watchHooks();
    const ready = session.initialize();
    await refuse(REFRESH, status, code);
    await ready;
    expect([session.state(), session.endedBecause()]).toEqual([state, ended]);
    expect(hook).toHaveBeenCalledTimes(ended ? 1 : 0);
    expect(track.mock.calls.some(([event]) => event === 'session_ended')).toBe(ended !== null);
    expect(localStorage.getItem('ketavo_user') === null).toBe(ended !== null);
  });

  it('is not ended by a page that some network puts in place of the answer', async () => {
    keep();
    const { session, next } = startApp();
    const ready = session.initialize();
    // Status 200 with an error stands for a body that could not be read as an answer. It has to
    // count as a network failure, or a login page of a public network would sign users out.
    (await next(REFRESH)).error(new ProgressEvent('error'), { status: 200, statusText: 'OK' });
    await ready;
    expect(session.state()).toBe('offline');
  });

  it('trades the token of an old version for a session, once the server has been reached', async () => {
    localStorage.setItem('ketavo_refresh_token', 'old');
    const first = startApp();
    void first.session.initialize();
    await first.fail(REFRESH);
    await pause();
    // A network failure does not finish the migration; dropping the token here would lose the
    // session for good.
    expect(localStorage.getItem('ketavo_refresh_token')).toBe('old');

    const { session, next, track } = startApp();
    void session.initialize();
    const request = await next(REFRESH);
    expect(request.request.body).toEqual({ token: 'old' });
    request.flush(success(sessionOf(sara)));
    // The event is tracked last, after the session is applied and the old token removed, so
    // waiting for it covers both checks below.
    await vi.waitFor(() => expect(track).toHaveBeenCalledWith('token_migration', { result: 'success' }));
    expect([session.state(), localStorage.getItem('ketavo_refresh_token')]).toEqual(['signedIn', null]);
  });
});

describe('the access token', () => {
  // The margin is 120 seconds: 119 left is within it and 121 is not. The ten calls come while the
  // first refresh is in flight and share it, hence one request and not ten.
  it.each([
    [119, 1],
    [121, 0],
  ])('with %s seconds left is renewed %s times for ten who need it', async (seconds, times) => {
    const { session, asked, answer } = startApp();
    const expiresAt = new Date(Date.now() + seconds * 1000).toISOString();
    const ready = session.initialize();
    await answer(REFRESH, { ...sessionOf(sara), expiresAt });
    await ready;
    for (let i = 0; i < 10; i++) void session.accessTokenFresh();
    await pause();
    expect(asked(REFRESH)).toBe(times);
  });
});

describe('signing out', () => {
  it('without a network is made up for before anything else, and signs nobody in again', async () => {
    const offline = startApp();
    await offline.begin();
    await offline.session.signOut();
    await offline.fail(LOGOUT);
    expect(offline.router.url).toBe('/auth/login');

    // The owed sign-out is sent in place of a refresh at each start until the server confirms it.
    // In the first round it fails again and stays owed, in the second it is confirmed; neither
    // round may ask for a refresh.
    for (const reached of [false, true]) {
      const { session, asked, fail, answer } = startApp();
      const ready = session.initialize();
      await (reached ? answer(LOGOUT) : fail(LOGOUT));
      await ready;
      expect([session.state(), asked(REFRESH)]).toEqual(['signedOut', 0]);
    }
    const later = startApp();
    void later.session.initialize();
    // With the debt settled, a start asks for a refresh again.
    await later.next(REFRESH);
  });

  it('is no longer owed once somebody has signed in', async () => {
    const first = startApp();
    await first.begin();
    void first.session.logout();
    await first.fail(LOGOUT);
    // Signing in cancels the owed sign-out. If it stayed, the next start would send it and end the
    // new session of reza.
    first.session.login('0912 123 4567', 'horse').subscribe();
    await first.answer('/identity/login', sessionOf(reza));

    const { session, begin } = startApp();
    await begin(reza);
    expect(session.user()?.id).toBe('reza');
  });

  it('makes late answers worthless, also those that would end the next session', async () => {
    const { session, begin, next, answer } = startApp();
    await begin();
    session.loadCurrentUser().subscribe();
    const profile = await next('/identity/me');
    const outcome = session.refreshOutcome();
    const refresh = await next(REFRESH);

    void session.logout();
    // A late profile must not bring the user back: `updateUserCache` keeps a record only if its id
    // is that of the user held, and after the sign-out nobody is.
    profile.flush(success(sara));
    expect([session.user(), localStorage.getItem('ketavo_user')]).toEqual([null, null]);

    session.login('0912 123 4567', 'horse').subscribe();
    await answer('/identity/login', sessionOf(reza));
    refresh.flush({ success: false }, { status: 401, statusText: 'refused' });
    // The outcome was settled as `network` when the sign-out aborted the session's signal. The 401
    // for the old session therefore reaches nobody who could end the new one.
    expect(await outcome).toBe('network');
    expect([session.user()?.id, session.getAccessToken()]).toEqual(['reza', 'token of reza']);
  });

  it('leaves what belongs to the device, and takes what belongs to the user', async () => {
    const { session, begin } = startApp();
    await begin();
    const belongsToUser = ['ketavo_username_dismissed', 'ketavo_mood_logged_date', 'ketavo_recent_searches'];
    const belongsToDevice = ['ketavo.focusTracks.last', 'ketavo_onboarding_seen', 'ketavo_token_migrated'];
    for (const key of [...belongsToUser, ...belongsToDevice]) localStorage.setItem(key, '1');
    sessionStorage.setItem('draft', '1');
    // Needs no await: `logout` clears the storage before it first waits for anything.
    void session.logout();
    expect(belongsToUser.filter(key => localStorage.getItem(key))).toEqual([]);
    expect(belongsToDevice.filter(key => !localStorage.getItem(key))).toEqual([]);
    expect(sessionStorage).toHaveLength(0);
  });
});

it('the answer to an earlier question does not undo what is being saved meanwhile', async () => {
  const { session, begin, http, at, next, asked, answer } = startApp();
  await begin();
  session.loadCurrentUser().subscribe();
  const earlier = await next('/identity/me');
  // A running edit holds back new questions for the profile. The cache update raises the change
  // count, so the earlier answer is dropped and the question put again, but only after this
  // request is done.
  http.put(at('/identity/profile'), {}).subscribe();
  session.updateUserCache({ ...sara, bio: 'عاشق ریاضی' });
  earlier.flush(success(sara));
  // Gives a question that comes too early the time to show up, so that the zero below means
  // something.
  await pause();
  expect([session.user()?.bio, asked('/identity/me')]).toEqual(['عاشق ریاضی', 0]);
  await answer('/identity/profile');
  await answer('/identity/me', { ...sara, bio: 'عاشق ریاضی', school: 'فرزانگان' });
  expect(session.user()).toMatchObject({ school: 'فرزانگان' });
});

// The cookie is common to all tabs, so a refresh may bring somebody else's session. What belonged
// to sara is cleared before the record of reza is stored, and the page is reloaded because its
// screens still show her things.
it('another account behind the shared cookie takes nothing over from the one before', async () => {
  const { session, begin, answer, reload } = startApp();
  await begin();
  const hook = watchHooks();
  localStorage.setItem('ketavo_mood_logged_date', 'today');
  const outcome = session.refreshOutcome();
  await answer(REFRESH, sessionOf(reza));
  await outcome;
  expect([session.user()?.id, localStorage.getItem('ketavo_mood_logged_date')]).toEqual(['reza', null]);
  expect(hook).toHaveBeenCalledOnce();
  expect(reload).toHaveBeenCalledOnce();
});

describe('codes', () => {
  it('sign up, sign in and go out as plain digits', async () => {
    const { session, next, answer, track } = startApp();
    session.register(' سارا ', 'کریمی', '+۹۸ ۹۱۲ ۱۲۳ ۴۵۶۷', 'horse').subscribe();
    const request = await next('/identity/register');
    expect(request.request.body).toMatchObject({ firstName: 'سارا', phone: '09121234567' });
    expect(request.request.headers.get('X-Auth-Mode')).toBe('cookie');
    request.flush(success());
    expect(session.state()).toBe('signedOut');

    // The same call is tracked in two ways: the registration above makes the first code count as a
    // sign-up, which clears the mark, so the second is an ordinary sign-in.
    for (const event of ['signup_verified', 'login_otp']) {
      session.verifyOtp('09121234567', '۱۲۳ ۴۵۶').subscribe();
      const verify = await next('/identity/otp/verify');
      expect(verify.request.body).toEqual({ phone: '09121234567', code: '123456' });
      verify.flush(success(sessionOf(sara)));
      await vi.waitFor(() => expect(track).toHaveBeenLastCalledWith(event));
    }
    session.sendOtp('09121234567').subscribe();
    await answer('/identity/otp/send');
    expect(track).toHaveBeenLastCalledWith('otp_requested', { source: 'Login' });
  });

  it('a reply that says no changes nothing', async () => {
    const { session, next } = startApp();
    const heard = vi.fn();
    session.login('09121234567', 'horse').subscribe({ error: heard });
    // The HTTP status is 200 here; `success: false` alone has to turn the reply into an error.
    (await next('/identity/login')).flush({ success: false, message: 'نه' });
    await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
    expect(session.state()).toBe('signedOut');
  });
});

describe.each(['a channel', 'the storage'])('other tabs, over %s', way => {
  beforeEach(() => {
    vi.stubGlobal('BroadcastChannel', way === 'a channel' ? FakeChannel : undefined);
    // A stub of undefined still leaves the name on `window`, where an `in` check would find it;
    // deleting it makes the channel truly absent.
    if (way === 'the storage') Reflect.deleteProperty(window, 'BroadcastChannel');
    // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
    return () => vi.unstubAllGlobals();
  });

  /** What another tab hears, and says. */
  function openTab() {
    const heard = vi.fn();
    const tab = new AuthTabSignal(heard);
    return { heard, post: (message: 'signin' | 'logout') => (tab.post(message), passOn()) };
  }

  it('follow a sign-out and a sign-in', async () => {
    const { session, begin, router, answer, asked } = startApp();
    const { heard, post } = openTab();
    await begin();
    const hook = watchHooks();
    // A tab that is signed in already ignores the message and asks for nothing.
    post('signin');
    await pause();
    expect([asked(REFRESH), hook.mock.calls.length]).toEqual([0, 0]);

    post('logout');
    await vi.waitFor(() => expect(router.url).toBe('/auth/login'));
    // The second message finds nobody signed in, so the hook stays at one call. No request goes
    // out either, since ending the session on the server is left to the tab that signed out.
    post('logout');
    expect([session.state(), hook.mock.calls.length, asked(LOGOUT)]).toEqual(['signedOut', 1, 0]);

    post('signin');
    await answer(REFRESH, sessionOf(sara));
    await vi.waitFor(() => expect(router.url).toBe('/home'));

    void session.logout();
    passOn();
    expect(heard).toHaveBeenLastCalledWith('logout');
  });
});

/** In one page nobody hears their own storage; here each write is passed on as if from another tab. */
function passOn() {
  const newValue = localStorage.getItem('ketavo_auth_signal');
  if (newValue) dispatchEvent(new StorageEvent('storage', { key: 'ketavo_auth_signal', newValue }));
}

/**
 * Joins all its instances into one channel whatever name they are given, and delivers at once,
 * where a real channel delivers later. An instance goes on receiving until it is closed.
 */
class FakeChannel extends EventTarget {
  private static readonly open = new Set<FakeChannel>();

  constructor() {
    super();
    FakeChannel.open.add(this);
  }

  postMessage(data: unknown) {
    for (const other of FakeChannel.open) {
      // A real channel does not hear its own messages either.
      if (other !== this) other.dispatchEvent(new MessageEvent('message', { data }));
    }
  }

  close() {
    FakeChannel.open.delete(this);
  }
}

it('on the phone the refresh token lives in the secure store, and leaves it at the sign-out', async () => {
  let kept: string | undefined = 'first';
  const phone = new ScriptedPhone('android', {
    SecureToken: {
      get: async () => ({ token: kept }),
      set: async ({ token }: { token: string }) => void (kept = token),
      // Reads and empties the store in one step, so a token taken for the sign-out cannot be used
      // again.
      take: async () => {
        const token = kept;
        kept = undefined;
        return { token };
      },
    },
  });
  const { session, next } = startApp(phone);
  const ready = session.initialize();
  const refresh = await next(REFRESH);
  expect(refresh.request.body).toEqual({ token: 'first' });
  expect(refresh.request.headers.has('X-Auth-Mode')).toBe(false);
  refresh.flush(success({ ...sessionOf(sara), refreshToken: 'second' }));
  await ready;
  // The start waits until the new token is in the store; the old one must not be left there for
  // the next start.
  expect(kept).toBe('second');

  void session.logout();
  const { request } = await next(LOGOUT);
  expect(request.body).toEqual({ refreshToken: 'second' });
  // The access token is read before the teardown clears it, so the request can still carry it.
  expect(request.headers.get('Authorization')).toBe('Bearer token of sara');

  // Puts a remembered user back while the secure store is empty. Without a token there is nothing
  // to ask with, so the session ends as expired with no request sent.
  keep();
  const restarted = startApp(phone);
  await restarted.session.initialize();
  expect([restarted.session.endedBecause(), restarted.asked(REFRESH)]).toEqual(['expired', 0]);
});
