/*
 * Follows a push subscription through a real page: it is registered once a student has signed up,
 * carries a calendar reminder, and is withdrawn at sign-out or when the session's cookies are
 * gone. The test starts its own push service, and an init script makes the page believe that the
 * browser is subscribed there. That script only acts on documents loaded later, so it is installed
 * before sign-up, and each wait for a reply begins before the step that causes it. The last test
 * needs no push service and looks at what follows a declined question.
 */
import { expect, type Page } from '@playwright/test';
import { startPushService } from '../server/test/push-service';
import { test } from './own-server';
import { waitForOfflineFiles } from './service-worker';
import { signUp } from './student';
import { holdTimers, noon, passMinutes, setTime } from './time';

/** How long it is shown after a declined question, in milliseconds. */
const QUIET_WORD = 6000;

test.use({ serviceWorkers: 'allow' });

/**
 * Playwright serialises this into the page for bePushable, so it has to stay plain data without
 * functions.
 */
interface Keys {
  token: string;
  p256dh?: string | undefined;
  auth?: string | undefined;
}

/** A browser that may show notifications, and whose push service is the test's own. Runs inside the page. */
function bePushable({ token: endpoint, p256dh, auth }: Keys) {
  // The permission is a read-only getter, so a plain assignment would change nothing.
  Object.defineProperty(Notification, 'permission', { get: () => 'granted' });
  // An init script runs anew in each document, so a variable would forget the subscription at the
  // next goto or reload. The flag in localStorage outlasts both.
  const isSubscribed = () => localStorage.getItem('test_subscribed') === '1';
  const subscription = {
    endpoint,
    options: {},
    toJSON: () => ({ endpoint, keys: { p256dh, auth } }),
    unsubscribe: async () => (localStorage.removeItem('test_subscribed'), true),
  } as unknown as PushSubscription;
  PushManager.prototype.getSubscription = async () => (isSubscribed() ? subscription : null);
  PushManager.prototype.subscribe = async () => (localStorage.setItem('test_subscribed', '1'), subscription);
}

/**
 * Listens from the moment it is called, so call it before the step that sends the request. It
 * resolves for a refusal too, which is why the tests look at ok() where success matters.
 */
const isRegistered = (page: Page, method = 'POST') =>
  page.waitForResponse(
    reply => reply.url().endsWith('/notifications/push/subscribe') && reply.request().method() === method,
  );

/** An event that starts in so many minutes, with a reminder a quarter of an hour before. */
async function remind(page: Page, headers: Record<string, string>, title: string, minutes: number) {
  // Counts from the noon that the tests set, not from the machine's clock.
  const at = (minute: number) => new Date(noon.getTime() + minute * 60_000).toISOString();
  const event = {
    title,
    startAt: at(minutes),
    endAt: at(minutes + 60),
    isAllDay: false,
    reminderMinutes: 15,
  };
  const data = { ...event, color: '#8B5CF6' };
  await expect(await page.request.post('/api/v1/calendar/events', { data, headers })).toBeOK();
}

test('a reminder of the calendar comes as a push message, whose click opens the calendar', async ({
  page,
}) => {
  const push = await startPushService();
  await setTime(page, noon);
  await page.addInitScript(bePushable, push.subscription);
  const registered = isRegistered(page);
  const { headers } = await signUp(page);
  await page.goto('/home');
  await registered;
  await waitForOfflineFiles(page);

  await remind(page, headers, 'آزمون شیمی', 20);
  // The event starts at noon + 20 and its reminder is due 15 minutes earlier, at noon + 5, so six
  // minutes are just enough.
  await passMinutes(page, 6);
  await expect.poll(() => push.read().length).toBe(1);
  const [message] = push.read();
  expect(message!.notification).toMatchObject({ title: 'آزمون شیمی', data: { url: '/calendar' } });

  const [worker] = page.context().serviceWorkers();
  // Runs inside the worker and records notifications on its global object instead of showing them,
  // so that later evaluate calls can read them there.
  await worker!.evaluate(() => {
    const scope = self as unknown as {
      registration: ServiceWorkerRegistration;
      WindowClient: { prototype: { focus: () => Promise<void> } };
      shown: unknown[];
    };
    scope.shown = [];
    scope.registration.showNotification = async (title, options) => {
      scope.shown.push({ title, ...options });
    };
    // Only a real click may bring a window to the front.
    scope.WindowClient.prototype.focus = async () => undefined;
  });
  const browser = await page.context().newCDPSession(page);
  // The registration's id is only told by an event, so the listener has to be in place before
  // ServiceWorker.enable sets off the first report.
  const known = new Promise<string>(resolve => {
    browser.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) =>
      registrations.forEach(({ registrationId }) => resolve(registrationId)),
    );
  });
  await browser.send('ServiceWorker.enable');
  const { origin } = new URL(page.url());
  const data = JSON.stringify(message);
  // Hands the message that the test's push service received to the worker as a real push event, so
  // the worker's own handler runs.
  await browser.send('ServiceWorker.deliverPushMessage', { origin, registrationId: await known, data });
  const shown = () => worker!.evaluate(() => (self as unknown as { shown: { title: string }[] }).shown);
  await expect.poll(shown).toMatchObject([{ title: 'آزمون شیمی' }]);

  await worker!.evaluate(() => {
    const [notification] = (self as unknown as { shown: object[] }).shown;
    // An ExtendableEvent has the waitUntil that a handler of clicks may call. The recorded
    // notification is a plain object, hence the close added below.
    const click = new (self as unknown as { ExtendableEvent: typeof Event }).ExtendableEvent(
      'notificationclick',
    );
    dispatchEvent(
      Object.assign(click, { action: '', notification: { ...notification, close: () => undefined } }),
    );
  });
  await expect(page).toHaveURL('/calendar');
  push.close();
});

test('after a sign-out nothing of the first student arrives, only what the next one is told', async ({
  page,
}) => {
  const push = await startPushService();
  await setTime(page, noon);
  await page.addInitScript(bePushable, push.subscription);
  const registered = isRegistered(page);
  const sara = await signUp(page);
  await page.goto('/home');
  await registered;
  await remind(page, sara.headers, 'راز سارا', 20);

  // Opening the settings registers once more. Without waiting for that reply, a late POST could
  // follow the DELETE and bring the subscription back.
  const renewed = isRegistered(page);
  await page.goto('/settings?tab=about');
  await renewed;
  const removed = isRegistered(page, 'DELETE');
  const signedOut = page.waitForResponse(/identity\/logout$/); // or a late answer would sign out the next one
  await page.getByRole('main').getByRole('button', { name: 'خروج از حساب' }).last().click();
  await page.getByRole('dialog').getByRole('button', { name: 'خروج' }).click();
  expect((await removed).ok()).toBe(true);
  await signedOut;
  await expect(page).toHaveURL(/auth/);

  const next = isRegistered(page);
  const reza = await signUp(page, 'رضا');
  await page.goto('/home');
  await next;
  // Her reminder is due at noon + 5 and his at 26 - 15 = 11, so the first six minutes pass hers
  // and the next six pass his.
  await remind(page, reza.headers, 'کلاس رضا', 26);
  await passMinutes(page, 6); // the time of the first one's reminder
  await passMinutes(page, 6);
  await expect.poll(() => push.read().map(({ notification }) => notification.title)).toContain('کلاس رضا');
  // The poll above would also be content with both messages. The exact count shows that hers did
  // not come.
  expect(push.read()).toHaveLength(1);
  push.close();
});

test('a device whose session has ended on the server is signed off when the app starts again', async ({
  page,
}) => {
  const push = await startPushService();
  await page.addInitScript(bePushable, push.subscription);
  const registered = isRegistered(page);
  await signUp(page);
  await page.goto('/home');
  await registered;

  // Clears the session but not localStorage, so after the reload the browser still holds a
  // subscription that no signed-in student owns.
  await page.context().clearCookies();
  const removed = isRegistered(page, 'DELETE');
  await page.reload();
  expect((await removed).ok()).toBe(true);
  await expect(page).toHaveURL(/welcome|auth/);
  push.close();
});

test('the quiet word after a declined question can be put away', async ({ page }) => {
  await holdTimers(page, QUIET_WORD);
  await signUp(page);
  // Added after sign-up, so it first acts on the load of /home. The value 'default' means that the
  // browser's question has not been answered yet.
  await page.addInitScript(() => {
    Object.defineProperty(Notification, 'permission', { get: () => 'default' });
    localStorage.removeItem('ketavo_prompt_last_shown');
  });
  await page.goto('/home');
  await page.getByRole('button', { name: 'الان نه' }).click();
  const word = page.getByText('باشه. هر وقت خواستی');
  await expect(word).toBeVisible();
  await page.getByRole('button', { name: 'تنظیمات', exact: true }).click();
  await expect(page).toHaveURL('/settings?tab=notifications');
});
