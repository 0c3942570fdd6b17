/*
 * Runs the whole chain of interceptors against a server whose replies each test gives by hand. A
 * test starts an app, signs in with `begin` where it needs a session, sends requests through `ask`
 * or the client, and then answers, refuses or fails them by path. What the callers hear, which
 * requests are still asked for and where the router stands show how refresh, retry, sign-out,
 * maintenance and reporting work together. The order of the steps matters, as many cases depend on
 * what is still unanswered when the next thing happens.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, test, vi } from 'vitest';
import type { PlanningEndpoints } from '#contract/planning';
import { AppConfigService } from '../config/app-config-service';
import { defaultConfig } from '../config/default-config';
import { NetworkHealth } from '../phone/network-health';
import { pause, reza, sara, sessionOf, startApp, success } from '../session/testing/session-fixture';
import { softMaintenanceGuard } from '../navigation/guards';
import { isApiUrl } from './api-url';
import { normalizeApiPath } from './normalize-api-path';
import { serverApi } from './server-api';

const REFRESH = '/identity/refresh';
const ROOMS = '/rooms';

// Some tests store a user under `ketavo_user`, and the next app would start with that user if it
// stayed.
beforeEach(() => localStorage.clear());

/** Asks for the rooms, and notes the status of the answer. */
function ask({ http, at }: ReturnType<typeof startApp>, path = ROOMS) {
  // A mock keeps every call, so a test can also see that a caller heard one outcome and no more. A
  // request that got no reply is noted as 0.
  const heard = vi.fn<(status: number) => void>();
  http.get(at(path)).subscribe({
    next: () => heard(200),
    error: (failure: HttpErrorResponse) => heard(failure.status),
  });
  return heard;
}

test('requests refused together share one refresh, and each is tried once more', async () => {
  const app = startApp();
  await app.begin();
  // Both must be out before either is refused, or they could not meet in the same refresh.
  const [first, second] = [ask(app), ask(app, '/notes')];
  await app.refuse(ROOMS, 401);
  await app.refuse('/notes', 401);
  await app.answer(REFRESH, sessionOf(sara, 'new token'));
  const retry = await app.next(ROOMS);
  expect(retry.request.headers.get('Authorization')).toBe('Bearer new token');
  expect(retry.request.headers.has('X-App-Version')).toBe(true);
  retry.flush(success());
  // The second try is refused too. That 401 has to reach the caller and start no further refresh,
  // or a server that keeps refusing would be asked without end.
  await app.refuse('/notes', 401);
  await pause();
  expect([first.mock.calls, second.mock.calls]).toEqual([[[200]], [[401]]]);
  expect([app.asked(REFRESH), app.session.state()]).toEqual([0, 'signedIn']);
});

test('a 401 without a network for the refresh keeps the user signed in', async () => {
  const app = startApp();
  await app.begin();
  const heard = ask(app);
  await app.refuse(ROOMS, 401);
  // A lost refresh says nothing about the session, so the caller gets the 401 and the state stays.
  // In the next test the refresh itself is refused, and that does end the session.
  await app.fail(REFRESH);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith(401));
  expect(app.session.state()).toBe('signedIn');
});

test('a session that the server has ended leads to the sign-in page once, and back from there', async () => {
  const app = startApp();
  await app.begin();
  // The address has a query, so `returnUrl` must be encoded to keep it whole: `?` becomes %3F and
  // `=` becomes %3D.
  await app.router.navigateByUrl('/calendar?day=3');
  const both = [ask(app), ask(app, '/notes')];
  await app.refuse(ROOMS, 401);
  await app.refuse('/notes', 401);
  await app.refuse(REFRESH, 401);
  const signIn = '/auth/login?reason=expired&returnUrl=%2Fcalendar%3Fday%3D3';
  await vi.waitFor(() => expect(app.router.url).toBe(signIn));
  expect(both.map(heard => heard.mock.calls)).toEqual([[[401]], [[401]]]);
  expect(app.asked('/identity/logout')).toBe(1);
});

test('a 401 that comes after the sign-out means nothing any more', async () => {
  const app = startApp();
  await app.begin();
  const heard = ask(app);
  // Takes the request without answering it, so that its refusal can arrive after the sign-out.
  const request = await app.next(ROOMS);
  await app.session.signOut();
  await app.answer('/identity/logout');
  request.flush(null, { status: 401, statusText: 'refused' });
  await pause();
  expect(heard).toHaveBeenCalledWith(401);
  // The address has no `reason=expired`: the user left by choice, and the late 401 must not turn
  // that into an expired session.
  expect([app.router.url, app.asked(REFRESH), app.asked('/identity/logout')]).toEqual(['/auth/login', 0, 0]);
});

test('requests wait for the refresh of the start, the configuration does not', async () => {
  localStorage.setItem('ketavo_user', JSON.stringify(sara));
  const app = startApp();
  // Not awaited, as the refresh of the start is answered only further down.
  void app.session.initialize();
  ask(app);
  ask(app, '/app/config');
  await app.answer('/app/config', defaultConfig);
  expect(app.asked(ROOMS)).toBe(0);
  await app.answer(REFRESH, sessionOf(sara));
  expect((await app.next(ROOMS)).request.headers.get('Authorization')).toBe('Bearer token of sara');
});

test('nothing asked for by one account is sent in the name of another', async () => {
  localStorage.setItem('ketavo_user', JSON.stringify(sara));
  const app = startApp();
  void app.session.initialize();
  const heard = ask(app);
  // The stored user is sara, but the refresh answers for reza. The waiting request was made for
  // sara, so it fails here with a 401 and does not reach the server.
  await app.answer(REFRESH, sessionOf(reza));
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith(401));
  expect(app.asked(ROOMS)).toBe(0);
});

test('what waits for the session ends with it, at once, and is not sent when it is tried again later', async () => {
  const app = startApp();
  await app.begin();
  // Hides the `ask` above. This one gives an observable that can be subscribed to twice, which is
  // how a later retry is played here.
  const ask = TestBed.runInInjectionContext(() => serverApi<PlanningEndpoints>());
  const heard = vi.fn<(failure: HttpErrorResponse) => void>();
  const request = ask('POST /planning/todos', { body: { title: 'فیزیک', priority: 'Low' } });
  request.subscribe({ error: heard });
  await app.refuse('/planning/todos', 401);
  await app.next(REFRESH); // and never answered
  void app.session.logout();
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());

  app.session.login('0912 123 4567', 'horse').subscribe();
  await app.answer('/identity/login', sessionOf(sara, 'her next token'));
  // The same student has signed in again, yet the request still fails: it belongs to the session
  // in which it was made, not to the account.
  request.subscribe({ error: heard });
  await vi.waitFor(() => expect(heard.mock.calls.map(([{ status }]) => status)).toEqual([401, 401]));
  expect(app.asked('/planning/todos')).toBe(0);
});

test.each([
  ['/planning/todos', true],
  ['/identity/otp/verify', false],
])('a request keeps its key until there is an answer: %s', async (path, isSignedIn) => {
  const app = startApp();
  if (isSignedIn) await app.begin();
  const send = async (title: string) => {
    app.http.post(app.at(path), { title }).subscribe({ error: () => undefined });
    const sent = await app.next(path);
    return { sent, key: sent.request.headers.get('Idempotency-Key') };
  };
  const first = await send('فیزیک');
  // Without a reply nobody knows whether the server did the work, so the same request must go out
  // again under the same key.
  first.sent.error(new ProgressEvent('error'));
  // Another title is another request and gets its own key, while the repeated title gets the first
  // key back. Once that repeat is answered, the same title counts as new and gets a third key.
  const others = [await send('شیمی'), await send('فیزیک')];
  others[1]!.sent.flush(success());
  const next = await send('فیزیک');
  expect(others.map(({ key }) => key === first.key)).toEqual([false, true]);
  expect(next.key).not.toBe(first.key);
});

test('only our server gets the app’s version and tokens', async () => {
  const app = startApp();
  await app.begin();
  const headersOf = async (url: string) => {
    app.http.get(url).subscribe();
    // Leaves time for a request that is passed on later, as `match` finds only what has been sent.
    await pause();
    return app.match(url).flatMap(({ request }) => request.headers.keys().sort());
  };
  expect(await headersOf(app.at(ROOMS))).toEqual(['Authorization', 'X-App-Version', 'ngsw-bypass']);
  expect(await headersOf('/version.json')).toEqual(['Authorization']);
  expect(await headersOf('https://elsewhere.example/api/v1/rooms')).toEqual([]);
  // The first address starts with a slash like a path of our own but names another host. The
  // second cannot be parsed, and must give false instead of throwing.
  expect([isApiUrl('//elsewhere.example/x'), isApiUrl('https://[')]).toEqual([false, false]);
});

test('maintenance closes what needs an account, but leaves the guards to their own navigation', async () => {
  const app = startApp();
  // Stands before the app's own routes because the router takes the first that matches.
  app.router.resetConfig([
    { path: 'home', canActivate: [softMaintenanceGuard], children: [] },
    ...app.router.config,
  ]);
  await app.router.navigateByUrl('/schools');
  ask(app);
  await app.refuse(ROOMS, 503, 'System.Maintenance');
  await pause();
  expect(app.router.url).toBe('/schools');

  await app.router.navigateByUrl('/home');
  await app.answer('/app/config', defaultConfig);
  // The refusal of the configuration marks the maintenance but does not navigate, so the page
  // stays. The same refusal of the rooms below does lead away.
  ask(app, '/app/config');
  await app.refuse('/app/config', 503, 'System.Maintenance');
  await pause();
  expect(app.router.url).toBe('/home');

  ask(app);
  const told = { success: false, errorCode: 'System.Maintenance', message: 'تا ساعت ده' };
  (await app.next(ROOMS)).flush(told, { status: 503, statusText: 'maintenance' });
  await vi.waitFor(() => expect(app.router.url).toBe('/maintenance'));
  const { maintenance } = TestBed.inject(AppConfigService);
  expect(maintenance()).toEqual({ enabled: true, message: 'تا ساعت ده' });
});

test('failures are reported once for each status and path', async () => {
  const app = startApp();
  const refuse = async (path: string, status: number) => {
    ask(app, path);
    await (status ? app.refuse(path, status) : app.fail(path));
  };
  // The two ids give the same path, so the second 500 is not reported, while the 404 is a new
  // pair. The 503 counts as maintenance, the 401 is left out, and 0 is reported as `network`.
  await refuse('/rooms/42/members', 500);
  await refuse('/rooms/43/members', 500);
  await refuse('/rooms/43/members', 404);
  await refuse(ROOMS, 503);
  await refuse(ROOMS, 401);
  await refuse(ROOMS, 0);
  const source = 'rooms/:id/members';
  expect(app.track.mock.calls).toEqual([
    ['api_error', { error_status: '500', source }],
    ['api_error', { error_status: '404', source }],
    ['maintenance_hit'],
    ['api_error', { error_status: 'network', source: 'rooms' }],
  ]);
  expect(app.upgrade.mock.calls).toEqual([['api_500'], ['api_network']]);
});

it('a refusal counts as a reply, silence does not', async () => {
  const app = startApp();
  const report = vi.spyOn(TestBed.inject(NetworkHealth), 'report');
  for (const end of [app.answer, (path: string) => app.refuse(path, 500), app.fail]) {
    ask(app);
    await end(ROOMS);
  }
  expect(report.mock.calls).toEqual([[true], [true], [false]]);
});

// The API's prefix is cut off and an id becomes `:id`, so that failures of one endpoint are
// counted together. A path outside the API stays as it is, and what leaves no name becomes
// `unknown`.
it.each([
  ['/api/v1/users/3F2504E0-4F89-11D3-9A0C-0305E82C3301', 'users/:id'],
  ['/version.json', '/version.json'],
  ['/api/v1/', 'unknown'],
  ['https://[', 'unknown'],
  [null, 'unknown'],
])('names the path of %s', (url, path) => {
  expect(normalizeApiPath(url)).toBe(path);
});
