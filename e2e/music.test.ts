/*
 * Drives the music player through its accessible names, for a new student on the activity screen.
 * Progress is read from the position slider, and what the browser passes on to the system from its
 * Media Session. One test follows a track from start to switching off, the other lets the streams
 * fail until `restore` is called.
 */
import { expect, type Page, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { disturb } from './disturb';
import { signUp } from './student';

test.beforeEach(async ({ page }) => {
  await signUp(page);
  await page.goto('/activity');
});

const openList = (page: Page) => page.getByRole('button', { name: 'لیست آهنگ‌ها', exact: true }).click();
/** Waits until more than so many seconds of the track have been played. */
async function expectPlayed(page: Page, seconds: number) {
  const place = page.getByRole('slider', { name: 'جابه‌جایی در آهنگ' });
  await expect
    .poll(async () => Number(await place.inputValue()), { timeout: 90_000 })
    .toBeGreaterThan(seconds);
}
/**
 * Without metadata the title is undefined, which is what a player that is off has to show.
 */
const session = (page: Page) =>
  page.evaluate(() => [navigator.mediaSession.metadata?.title, navigator.mediaSession.playbackState]);

test('plays the music of the server, jumps within it, and goes on while other things are done', async ({
  page,
}) => {
  await page.getByRole('button', { name: 'پخش موسیقی برای تمرکز' }).click();
  await openList(page);
  await expectPlayed(page, 0);
  await page.getByRole('slider', { name: 'جابه‌جایی در آهنگ' }).fill('100');
  // Filling the slider leaves it at 100 exactly, so a greater value proves that the track plays on
  // from there.
  await expectPlayed(page, 100);
  expect(await findAccessibilityFaults(page, '[aria-label="موسیقی"]')).toEqual([]);

  await page.getByRole('button', { name: 'نور صبح' }).click();
  // Choosing a track closes the list, which is why it is opened again before switching off.
  await expect(page.getByRole('dialog')).toBeHidden();
  await page.getByRole('tab', { name: 'تایمر زنده' }).click();
  await expect.poll(() => session(page)).toEqual(['نور صبح', 'playing']);

  await openList(page);
  await page.getByRole('button', { name: 'خاموش کردن موسیقی' }).click();
  await expect(page.getByRole('button', { name: 'پخش موسیقی برای تمرکز' })).toBeVisible();
  await expect.poll(() => session(page)).toEqual([undefined, 'none']);
});

test('says calmly that a stream is lost, and plays it at the next press', async ({ page }) => {
  // Disturbed before the first press, so that the first request for a stream already fails.
  const restore = await disturb(page, '**/music/*');
  await page.getByRole('button', { name: 'پخش موسیقی برای تمرکز' }).click();
  await expect(page.getByRole('alert')).toHaveText('آهنگ پخش نشد. اینترنت را بررسی کنید و دوباره بزنید.');

  restore();
  await page.getByRole('button', { name: 'پخش', exact: true }).click();
  await expect(page.getByRole('alert')).toBeHidden();
  await openList(page);
  await expectPlayed(page, 0);
});
