/*
 * Follows a pomodoro from the start button to the entries on the server, across reloads, tabs,
 * midnight and failing requests. Times are set relative to one `midnight` that has already passed,
 * and `logged` turns stored entries back into minutes from it, so that the expected numbers are
 * the same on any day. A fixed clock keeps the displayed time still between steps. Failures are
 * put in the way of the page's own requests only; what the server holds is read apart from them.
 */
import { type BrowserContext, expect, type Page, type Route, test } from '@playwright/test';
import { midnight, openTimer, storedActivities } from './study';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** Start, end and minutes of what is logged around midnight, in minutes from it. */
async function logged(context: BrowserContext) {
  // Rounding a little less than nothing gives -0, which `toEqual` tells apart from 0; adding 0
  // makes it plain.
  const fromMidnight = (time = '') => Math.round((Date.parse(time) - midnight) / MINUTE) + 0;
  // Any open page of the context will do, as they share the sign-in; once the first is closed, the
  // next one takes its place.
  return (await storedActivities(context.pages()[0]!)).map(entry => [
    fromMidnight(entry.startedAt),
    fromMidnight(entry.endedAt),
    entry.durationMinutes,
  ]);
}

const dial = (page: Page) => page.locator('.dial');
const save = (page: Page) => page.getByRole('button', { name: 'ثبت و ذخیره' });
const form = (page: Page) => page.getByRole('dialog', { name: 'ثبت جلسه' });

test('a pomodoro outlives its page and its browser, and ends in time on both sides of midnight', async ({
  page,
  context,
}) => {
  await openTimer(page, midnight - 10 * MINUTE);
  await page.clock.setFixedTime(midnight - 10 * MINUTE); // or it would run on while the test looks
  await page.getByRole('button', { name: 'شروع', exact: true }).click();
  // Four minutes after the start, so 25 − 4 = 21 are left.
  await page.clock.setFixedTime(midnight - 6 * MINUTE);
  await expect(dial(page)).toContainText('۲۱:۰۰');

  await page.reload();
  await expect(dial(page)).toContainText('۲۱:۰۰');
  await page.clock.setFixedTime(midnight - 5 * MINUTE);
  await expect(dial(page)).toContainText('۲۰:۰۰');

  const reopened = await context.newPage();
  await page.close();
  // Long after the end that was due, yet 25 minutes are to be logged and not the 190 that have
  // passed since the start.
  await context.clock.setSystemTime(midnight + 3 * HOUR);
  await reopened.goto('/activity');
  await expect(form(reopened)).toContainText('۲۵ دقیقه مطالعه');
  await save(reopened).click();
  await expect(form(reopened)).toBeHidden();
  // Started at −10 and 25 minutes long, it ends at 15, and is split at midnight into 10 and 15
  // minutes.
  expect(await logged(context)).toEqual([
    [-10, 0, 10],
    [0, 15, 15],
  ]);
});

test('two tabs run one pomodoro, and log it once', async ({ page, context }) => {
  await openTimer(page, midnight - 2 * HOUR);
  const other = await context.newPage();
  await other.goto('/activity');
  await page.getByRole('button', { name: 'شروع', exact: true }).click();
  await expect(page.getByRole('button', { name: 'مکث', exact: true })).toBeVisible();
  // The pause is pressed in one tab and the start in the other; the click there waits until the
  // button has changed, which shows that the tabs follow each other.
  await other.getByRole('button', { name: 'مکث', exact: true }).click();
  await page.getByRole('button', { name: 'شروع', exact: true }).click();
  // The clock belongs to the whole context, so both tabs pass the 25 minutes together.
  await page.clock.fastForward(26 * MINUTE);

  await expect(form(page)).toBeVisible();
  await expect(form(other)).toBeVisible();
  // Either button may be gone before it is pressed, as the other tab has saved.
  await Promise.any([page, other].map(tab => save(tab).click()));
  await expect(form(page)).toBeHidden();
  await expect(form(other)).toBeHidden();
  const entries = await logged(context);
  // Both tabs offered to save the session, but there may be only one entry.
  expect(entries.map(([, , minutes]) => minutes)).toEqual([25]);
});

/** What can go wrong with the request that logs a session, and whether the server has it nevertheless. */
const troubles: [name: string, meet: (route: Route) => Promise<void>][] = [
  ['there is no network', route => route.abort('internetdisconnected')],
  ['the reply is lost', async route => (await route.fetch(), await route.abort('connectionreset'))],
  ['the server fails', route => route.fulfill({ status: 500, json: refusal('System.Failed') })],
  [
    'the server is busy',
    route =>
      route.fulfill({
        status: 429,
        headers: { 'Retry-After': '2' },
        json: refusal('System.TooManyRequests'),
      }),
  ],
  ['the server refuses', route => route.fulfill({ status: 409, json: refusal('Study.Overlap') })],
];
/**
 * Declared after the table that uses it, which works because the handlers there call it only when
 * a request comes.
 */
const refusal = (errorCode: string) => ({
  success: false,
  data: null,
  message: null,
  errorCode,
  errors: null,
});

for (const [name, meet] of troubles) {
  test(`a session that is to be saved is logged by itself, once, when ${name}`, async ({ page, context }) => {
    await openTimer(page, midnight - 2 * HOUR);
    await page.clock.setFixedTime(midnight - 2 * HOUR); // or it would have run on while the page was opened
    await page.getByRole('button', { name: 'شروع', exact: true }).click();
    await page.clock.setFixedTime(midnight - 2 * HOUR + 26 * MINUTE);
    // Only the first attempt meets the trouble. The pattern has no query and so leaves the reading
    // by date alone, which doesn't pass through the routes of the page anyway.
    await page.route('**/study/activities', meet, { times: 1 });
    await save(page).click();
    await expect(form(page).getByRole('alert')).toBeVisible();

    // Nobody presses save again: the reloaded page has to send the session by itself.
    await page.reload();
    // From −120 to −95 are 25 minutes, not the 26 that passed. Where just the reply was lost, the
    // server has the entry already and must not get a second one.
    await expect.poll(() => logged(context)).toEqual([[-120, -95, 25]]);
    await expect(page.getByText('منتظر ثبت است.')).toBeHidden();
    await expect(form(page)).toBeHidden();
  });
}

test('without a network the timer goes on, and what it measured is saved when the network is back', async ({
  page,
  context,
}) => {
  await openTimer(page, midnight - 2 * HOUR);
  await page.clock.setFixedTime(midnight - 2 * HOUR);
  await page.getByRole('button', { name: 'شروع', exact: true }).click();
  await page.clock.setFixedTime(midnight - 2 * HOUR + 26 * MINUTE);
  await expect(form(page)).toBeVisible();
  // Only when the form is up, so that it is the saving that fails.
  await context.setOffline(true);
  await save(page).click();
  await page.getByRole('button', { name: 'بعداً خودش ثبت شود' }).click();
  await expect(form(page)).toBeHidden();
  await expect(page.getByText('۲۵ دقیقه مطالعه منتظر ثبت است.')).toBeVisible();
  await page.getByRole('button', { name: 'شروع', exact: true }).click(); // the break
  await expect(page.getByRole('button', { name: 'مکث', exact: true })).toBeVisible();

  // Lets the time run on again, one minute into the break.
  await page.clock.setSystemTime(midnight - 2 * HOUR + 27 * MINUTE);
  await context.setOffline(false);
  await expect(page.getByText('منتظر ثبت است.')).toBeHidden();
  // The break, though started, leaves no entry.
  expect(await logged(context)).toEqual([[-120, -95, 25]]);
});
