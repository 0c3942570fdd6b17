// Measures how soon a returning student on a slow phone sees today's figures, and how soon each tap is answered.
import type { Locator, Page } from '@playwright/test';
import { setTimeout as sleep } from 'node:timers/promises';
import { waitForOfflineFiles } from '../e2e/service-worker';
import { logElsewhere, signUp } from '../e2e/student';
import { measure, slowDown } from './slow-phone';

const REST_MS = 1200; // as long as somebody looks before tapping again
const TOUCH_MS = 60; // a quick finger
const UNREPORTED_MS = 16; // the browser tells of no faster answer

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * The order is one walk through the app: a tap starts from what the taps before it left open, so a
 * step can't be moved or dropped alone. Each entry holds a function, so the element is looked up
 * afresh on the page as it then is.
 */
const taps: [name: string, find: (page: Page) => Locator][] = [
  ['open the more sheet', page => button(page, 'بیشتر')],
  ['go to the invites', page => page.getByRole('dialog').getByRole('link', { name: 'دعوت دوستان' })],
  ['choose a format', page => button(page, 'پست')],
  ['go to the timer', page => page.locator('.dock').getByRole('link', { name: 'شروع مطالعه' })],
  ['open the subjects', page => page.locator('app-subject-button button')],
  ['choose a subject', page => page.getByRole('dialog').locator('.options button').first()],
  ['open the lengths', page => button(page, 'تنظیمات پومودورو')],
  ['close the lengths', page => button(page, 'تنظیمات پومودورو')],
  ['start', page => button(page, 'شروع')],
  ['fill the screen', page => button(page, 'نمایش تمام‌صفحه')],
  ['leave the full screen', page => page.getByRole('dialog').getByRole('button', { name: 'خروج' })],
  ['pause', page => button(page, 'مکث')],
  ['open the manual tab', page => page.getByRole('tab', { name: 'ثبت دستی' })],
  ['open the stopwatch', page => page.getByRole('tab', { name: 'تایمر زنده' })],
  ['play music', page => button(page, 'پخش موسیقی برای تمرکز')],
  ['open the tracks', page => button(page, 'لیست آهنگ‌ها')],
  ['close the tracks', page => button(page, 'بستن')],
  ['go home', page => page.locator('.dock').getByRole('link', { name: 'خانه' })],
  ['open the bell', page => page.locator('app-notification-bell button')],
  ['close the bell', page => page.locator('app-notification-panel .back')],
  ['open the mood', page => button(page, 'ثبت حال امروز')],
  ['choose a mood', page => page.getByRole('radio', { name: 'عالی' })],
];

/** The compiler's list of what browsers know lacks this. */
interface Answer extends PerformanceEventTiming {
  interactionId: number;
}

declare global {
  interface Window {
    answers: number[];
  }
}

// The constants above must be set before this call, as visit reads them; the functions below are
// hoisted.
await measure(visit);

async function visit(page: Page) {
  await logElsewhere(page, await signUp(page), { minutes: 2 });
  await page.goto('/home');
  // This visit is not measured. It runs at full speed until the offline files are there, so that
  // the slowed one below is a true return.
  await waitForOfflineFiles(page);
  await sleep(REST_MS);

  const devtools = await slowDown(page);
  // Init scripts run only in documents opened after this call, so it must precede the next goto.
  // The function is sent over as text and can't see this module's constants, hence the argument.
  await page.addInitScript(noteAnswers, UNREPORTED_MS);
  await page.goto('/home', { waitUntil: 'commit' });
  const figures = await page.waitForFunction(figuresShownAt, null, { polling: 'raf' });
  const times: Record<string, number> = { 'see the figures': Number(await figures.jsonValue()) };
  await sleep(REST_MS);

  for (const [name, find] of taps) {
    await sleep(REST_MS / 2);
    await find(page).evaluate(target => target.scrollIntoView({ block: 'center' }));
    // Read after the scrolling and a fresh lookup, because the touch needs the place in the
    // viewport.
    const { x, y, width, height } = (await find(page).boundingBox())!;
    await sleep(REST_MS / 4);
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
    // Not awaited yet: the finger must lift after TOUCH_MS even when the slowed page is late to
    // handle the touch.
    const down = devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
    await sleep(TOUCH_MS);
    await Promise.all([
      down,
      devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
    ]);
    await sleep(REST_MS / 2);
    // Taking the answers out leaves the list empty for the next tap. The slowest counts: 24, 88
    // and 40 give 88, and an empty list gives 16.
    times[name] = Math.max(UNREPORTED_MS, ...(await page.evaluate(() => window.answers.splice(0))));
  }
  return { times };
}

// The rest runs in the page.

/** The time from a touch to the next picture on the screen. */
function noteAnswers(durationThreshold: number) {
  window.answers = [];
  new PerformanceObserver(list => {
    for (const { interactionId, duration } of list.getEntries() as Answer[]) {
      // Events that belong to no tap or key press have the id 0. One tap can report several
      // entries, such as pointerdown and click.
      if (interactionId) window.answers.push(duration);
    }
  }).observe({ type: 'event', durationThreshold } as PerformanceObserverInit);
}

/**
 * Polled at each frame until it gives something truthy: the milliseconds since the navigation
 * began. A covering splash or a missing final figure gives a falsy value, and the wait goes on.
 */
function figuresShownAt() {
  const isCovered = document.querySelector('#app-splash:not(.is-leaving)');
  return !isCovered && document.querySelector('app-study-summary-card [data-final]') && performance.now();
}
