/*
 * Runs study sessions through the page and checks that page, other tabs and server agree on them.
 * Two tabs of one browser context share the sign-in and the storage, and a tab catches up with the
 * other when `lookAt` sends it a focus event. `holdAnswer` splits a request into its effect on the
 * server and the arrival of its answer, so that a test can act in between. What is sent at the end
 * of a session is read from the request itself.
 */
import { expect, type Page, type Route, test } from '@playwright/test';
import { signUp } from './student';

test('a session that the server times goes on after a reload, and counts without its pauses', async ({
  page,
}) => {
  await page.clock.install();
  await signUp(page);
  await page.goto('/study');
  await page.getByRole('radio', { name: 'ریاضی', exact: true }).first().click();
  await page.getByRole('button', { name: 'شروع مطالعه' }).click();

  const session = page.getByRole('dialog', { name: 'در حال مطالعه' });
  await expect(session).toContainText('ریاضی');
  await page.reload();
  await expect(session).toContainText('ریاضی');

  await page.clock.fastForward('02:05:00');
  await expect(session.locator('time')).toHaveText(/^02:/); // a busy machine takes some minutes
  await session.getByRole('button', { name: 'توقف' }).click();
  await expect(session).toContainText('متوقف شده');
  const paused = await session.locator('time').textContent();
  // Runs the timers of ten seconds, so a display that still counted would have changed.
  await page.clock.runFor(10_000);
  await expect(session.locator('time')).toHaveText(paused!);

  // Listens before the click, as the request could otherwise be over before anyone waits for it.
  const ended = page.waitForRequest(/\/sessions\/.*\/end$/);
  await session.getByRole('button', { name: 'پایان جلسه' }).click();
  // A display of 02:05:07 gives 2 × 3600 + 5 × 60 + 7 = 7525 active seconds; the ten seconds of
  // the pause must not be in it.
  const [hours = 0, minutes = 0, seconds = 0] = paused!.split(':').map(Number);
  expect((await ended).postDataJSON()).toEqual({ activeSeconds: hours * 3600 + minutes * 60 + seconds });
  await expect(session).toHaveCount(0);
  await expect(page.getByRole('listitem').filter({ hasText: 'ریاضی' })).toBeVisible();
});

test('a session that starts or ends in one tab does so in the other, when that is looked at', async ({
  page,
}) => {
  await signUp(page);
  const other = await page.context().newPage();
  for (const tab of [page, other]) await tab.goto('/study');
  const session = { name: 'در حال مطالعه' };
  const start = { name: 'شروع مطالعه' };
  // The other tab has to be ready without a session first, or it would learn of the session by
  // loading and not by being looked at.
  await expect(other.getByRole('button', start)).toBeVisible();

  await page.getByRole('button', start).click();
  await expect(page.getByRole('dialog', session)).toBeVisible();
  await lookAt(other);
  await other.getByRole('dialog', session).getByRole('button', { name: 'پایان جلسه' }).click();
  await expect(other.getByRole('dialog', session)).toHaveCount(0);

  await lookAt(page);
  await expect(page.getByRole('dialog', session)).toHaveCount(0);
  // The focused button went away with the dialog, so focus must have a new place within the main
  // part.
  await expect(page.getByRole('main').locator(':focus')).toHaveCount(1);
});

test('a note outlives its page, and goes with the session whichever tab ends that', async ({ page }) => {
  await signUp(page);
  await page.goto('/study');
  await page.getByRole('button', { name: 'شروع مطالعه' }).click();
  const note = page.getByLabel('یادداشت سریع');
  await note.fill('فصل');
  const other = await page.context().newPage();
  await other.goto('/study');
  await expect(other.getByLabel('یادداشت سریع')).toHaveValue('فصل');

  await note.fill('فصل سوم');
  await page.reload();
  await expect(note).toHaveValue('فصل سوم');
  await lookAt(other);
  await expect(other.getByLabel('یادداشت سریع')).toHaveValue('فصل سوم'); // or the next letter there would replace it
  // The other tab is not looked at after this, yet the request it sends at the end has to carry
  // this last text.
  await note.fill('فصل سوم و تست');
  const ended = other.waitForRequest(/\/sessions\/.*\/end$/);
  await other.getByRole('button', { name: 'پایان جلسه' }).click();
  expect((await ended).postDataJSON()).toMatchObject({ notes: 'فصل سوم و تست' });
});

test('a session begins and ends though the answers about that are late', async ({ page }) => {
  await signUp(page);
  await page.goto('/study');
  const start = page.getByRole('button', { name: 'شروع مطالعه' });
  const session = page.getByRole('dialog', { name: 'در حال مطالعه' });
  const end = session.getByRole('button', { name: 'پایان جلسه' });

  // From here on the server has the session while the page still waits for the answer; looking at
  // the tab makes the session show.
  const answerStart = await holdAnswer(page, /\/sessions\/start$/, () => start.click());
  await lookAt(page);
  const note = session.getByLabel('یادداشت سریع');
  await note.fill('فصل سوم');
  // The late answer must not replace what has been written meanwhile.
  await answerStart();
  await expect(note).toHaveValue('فصل سوم');

  const answerEnd = await holdAnswer(page, /\/end$/, () => end.click());
  await lookAt(page);
  await expect(session).toHaveCount(0);
  // A second session starts while the answer about the end of the first is still held back.
  await start.click();
  await expect(session).toBeVisible();
  // Checked once and without retries, because it has to be true before that answer comes.
  expect(await end.isEnabled()).toBe(true);
  // This answer is about the first session and must not close the second.
  await answerEnd();
  await expect(session).toBeVisible();
});

/** Waits until the server has done it, and gives what lets its answer through to the page. */
async function holdAnswer(page: Page, url: RegExp, ask: () => Promise<void>) {
  // Resolves to a function, not to the answer: the caller decides when the page hears of it.
  const done = new Promise<() => Promise<void>>(resolve => {
    const hold = async (route: Route) => {
      const response = await route.fetch();
      resolve(async () => {
        await route.fulfill({ response });
        await route.request().response(); // or the page has given it up
        // Gives the page a frame to act on the answer before the test looks again.
        await page.evaluate(() => new Promise(requestAnimationFrame));
      });
    };
    // Only the first matching request is held; later ones go straight to the server.
    void page.route(url, hold, { times: 1 });
  });
  await ask();
  return done;
}

/** Tests have all tabs in sight at once. */
const lookAt = (tab: Page) => tab.evaluate(() => window.dispatchEvent(new Event('focus')));
