/*
 * Runs the push service against a scripted Android phone, a scripted hub and a fake HTTP backend,
 * from sign-in to sign-out. A test raises phone events as the plugins would, then answers the
 * subscribe and unsubscribe requests by hand, which lets it stop the service halfway and look at
 * the order of its steps. The web worker is switched off, so only the native way is covered.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { SwPush } from '@angular/service-worker';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PushTransport } from '#contract/push';
import { HubConnectionFactory } from '#app/core/live/hub-connection-factory';
import { ScriptedHub } from '#app/core/live/testing/scripted-hub';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { ScriptedPhone } from '#app/core/phone/testing/scripted-phone';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { PushService } from './push-service';
import { PushState } from './push-state';

/**
 * A real signal stands in for the session, so a test signs the student in or out by setting it. It
 * is shared by the tests, hence the reset before each.
 */
const session = { isAuthenticated: signal(true), accessTokenFresh: async () => '', getAccessToken: () => '' };
let phone: ScriptedPhone;
let hub: ScriptedHub;
let push: PushService;
let http: HttpTestingController;

beforeEach(() => {
  localStorage.clear();
  session.isAuthenticated.set(true);
  hub = new ScriptedHub();
  phone = new ScriptedPhone('android', {
    PushNotifications: { checkPermissions: async () => ({ receive: 'granted' }) },
    AppSettings: { pushAvailable: async () => ({ available: true }) },
  });
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([{ path: '**', children: [] }]),
      phone.provider,
      { provide: SwPush, useValue: { isEnabled: false } },
      { provide: AuthSessionService, useValue: session },
      { provide: HubConnectionFactory, useValue: { create: async () => hub } },
    ],
  });
  // Injecting fixes the test module, so this comes after the configuration, and before any init()
  // that would ask the server.
  serve(['webpush', 'fcm']);
  push = TestBed.inject(PushService);
  http = TestBed.inject(HttpTestingController);
});

/**
 * A test may call it again to change the answer before it starts the service.
 */
const serve = (transports: PushTransport[]) =>
  vi
    .spyOn(TestBed.inject(PushState), 'readServer')
    .mockResolvedValue({ enabled: true, publicKey: '', transports });

/** The phone has a token for the app, perhaps a new one. */
async function giveToken(value: string, success = true) {
  // The token comes as an event and not as the result of a call, so it can also arrive when nobody
  // waits for it.
  phone.raise('PushNotifications.registration', { value });
  for (const { request, flush } of requests('POST')) {
    expect(request.body).toMatchObject({ transport: 'fcm', token: value, platform: 'android' });
    flush({ success });
  }
  // Lets the promises that follow the reply settle before the test looks at the signals.
  await new Promise(resolve => setTimeout(resolve));
}

const requests = (method: string) =>
  http
    .match(({ method: sent, url }) => sent === method && url.endsWith('/push/subscribe'))
    .map(found => ({ request: found.request, flush: (reply: object) => found.flush(reply) }));

it('shows one toast for what comes by the hub and as a push message', async () => {
  const center = TestBed.inject(NotificationCenterService);
  const toast = vi.spyOn(center, 'toast');
  await center.connect();
  await push.init();
  const item = { type: 'level.up', title: 'سطح ۲', body: '', isRead: false, createdAt: '', actionUrl: null };
  const receive = (id: string) =>
    phone.raise('PushNotifications.pushNotificationReceived', {
      title: 'سطح ۲',
      data: { notificationId: id },
    });

  // The hub comes first here: its message claims the id, and the push with the same id stays
  // silent.
  hub.push('notification', { ...item, id: 'a', unreadCount: 1 });
  expect(center.incoming()?.id).toBe('a');
  receive('a');
  expect(toast).not.toHaveBeenCalled();

  // Now the push comes first and makes the toast.
  receive('b');
  expect(toast).toHaveBeenCalledExactlyOnceWith('سطح ۲', '');
  hub.push('notification', { ...item, id: 'b', unreadCount: 2 });
  // The toast of the push is still the latest entry, marked as local; the hub's copy has not
  // replaced it.
  expect(center.incoming()?.local).toBe(true);
  await center.disconnect();
});

it('removes the device at the sign-out, and registers it for nobody afterwards', async () => {
  await push.init();
  await giveToken('one');
  expect(push.subscribed()).toBe(true);

  // The session ends before the hooks run, so the removal can't depend on being signed in.
  session.isAuthenticated.set(false);
  const signedOut = TestBed.inject(SignOutHooks).run();
  // Nothing is awaited since the hooks started, so the removal must be sent at once and not in a
  // later step.
  const [removal] = requests('DELETE');
  expect(removal!.request.body).toEqual({ transport: 'fcm', token: 'one' });
  removal!.flush({ success: true });
  await signedOut;
  expect(push.subscribed()).toBe(false);
  expect(phone.calls.map(([name]) => name)).toContain('PushNotifications.unregister');
  // A phone may bring a new token after the sign-out; with no student to own it, no request may
  // follow.
  phone.raise('PushNotifications.registration', { value: 'two' });
  expect(requests('POST')).toEqual([]);

  session.isAuthenticated.set(true);
  // Works within the 30 seconds between automatic tries only because the sign-out resets that
  // clock.
  await push.init();
  await giveToken('two');
  expect(push.subscribed()).toBe(true);
});

it('registers the device for the next student when the last one is signed off, not before', async () => {
  await push.init();
  await giveToken('one');
  const registered = () => phone.calls.filter(([name]) => name === 'PushNotifications.register').length;
  // Left running on purpose: the DELETE stays unanswered, so the old registration is still being
  // removed when the next init() starts.
  void TestBed.inject(SignOutHooks).run();
  const next = push.init(); // another account has taken the place of the first
  await new Promise(resolve => setTimeout(resolve));
  // Still the first student's registration; the second waits for the removal, which would
  // otherwise take the new one along.
  expect(registered()).toBe(1);
  requests('DELETE')[0]!.flush({ success: true });
  await next;
  expect(registered()).toBe(2);
});

it('stays off where the student has turned it off, until it is turned on again', async () => {
  await push.init();
  await giveToken('one');
  const off = push.disable();
  requests('DELETE')[0]!.flush({ success: true });
  await off;
  // The student is still signed in, so it is the stored choice alone that stops this token.
  phone.raise('PushNotifications.registration', { value: 'two' });
  expect([requests('POST'), push.subscribed()]).toEqual([[], false]);

  const on = push.enable();
  // The token must not come before the service has asked for it, so the test waits until
  // registering is the phone's last call.
  await vi.waitFor(() => expect(phone.calls.at(-1)).toEqual(['PushNotifications.register']));
  // The server answers but refuses, which counts as a failed registration and not as a lost
  // connection.
  await giveToken('two', false);
  expect([await on, push.failure()]).toEqual(['failed', 'server-register']);
});

it('promises nothing on a phone to which the server sends nothing', async () => {
  serve(['webpush']);
  await push.init();
  expect([push.supported(), await push.enable()]).toEqual([false, 'unsupported']);
  // Not even the phone's permission is read when the server has no transport for it.
  expect(phone.calls).toEqual([]);
});

it('opens what a tapped message is about', async () => {
  await push.init();
  const notification = { data: { url: '/calendar?day=1' } };
  phone.raise('PushNotifications.pushNotificationActionPerformed', { notification });
  // Navigation takes a few turns, so the address is polled.
  await vi.waitFor(() => expect(TestBed.inject(Router).url).toBe('/calendar?day=1'));
});
