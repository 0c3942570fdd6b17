/*
 * Takes the browser context off the network and back, and follows the strip that tells of it. The
 * first test covers its wording, its check, its closing and the brief word on return; the second
 * covers its place relative to an open sheet and to the screen behind. Places are compared by
 * bounding boxes and polled, because the strip and what it pushes down need time to settle.
 */
import { expect, type Locator, test } from '@playwright/test';
import { ownLink, signUp } from './student';
import { holdTimers, waitForBriefText } from './time';

/** How long a look at the network takes at least, in milliseconds. */
const CHECK = 500;

test('says that the network is gone, and when it is back', async ({ page, context }) => {
  // Set up before the first page is loaded. It keeps the check going until `check.end()`, so the
  // text shown meanwhile can be read without haste.
  const check = await holdTimers(page, CHECK);
  await signUp(page);
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  const strip = page.locator('app-offline-banner section');
  await expect(page.locator('#app-splash')).toHaveCount(0);
  // The banner's element must be there before the network goes, since nothing more can be fetched
  // afterwards.
  await page.waitForFunction(() => document.querySelector('app-offline-banner'));

  await context.setOffline(true);
  await expect(strip).toContainText('اینترنت شما قطع است');
  const header = (await page.locator('header').first().boundingBox())!;
  await expect.poll(async () => (await strip.boundingBox())!.y).toBeGreaterThanOrEqual(header.height); // it slides in
  const screen = page.getByRole('main').locator('> :last-child');
  // Pixels by which the strip reaches over the screen: a strip at 60 with height 40 ends at 100,
  // so a screen that begins at 90 is covered by 10, and one at 100 by 0.
  const covered = async () => {
    const { y, height } = (await strip.boundingBox())!;
    return y + height - (await screen.boundingBox())!.y;
  };
  await expect.poll(covered).toBeLessThanOrEqual(0);
  await strip.getByRole('button', { name: 'دوباره امتحان کنید' }).click();
  await expect(strip).toContainText('در حال بررسی...');
  await check.end();
  await expect(strip).toContainText('دوباره امتحان کنید');
  await strip.getByRole('button', { name: 'بستن' }).click();
  await expect(strip).toHaveCount(0);

  // The wait begins before the network returns, as the text might come and go before a later look.
  const thanked = waitForBriefText(page, 'دوباره وصل شد');
  await context.setOffline(false);
  await thanked;
  await expect(strip).toHaveCount(0);
});

test('what is open when the network goes stays below the word about it, and so does the screen afterwards', async ({
  page,
  context,
}) => {
  await page.setViewportSize({ width: 320, height: 480 });
  await signUp(page);
  await page.goto('/home');
  const strip = page.locator('app-offline-banner section');
  const sheet = page.getByRole('dialog');
  // The gap below the strip, positive when the place lies clear of it: a strip that ends at 100
  // and a sheet that begins at 120 give 20.
  const distanceTo = async (place: Locator) => {
    const { y, height } = (await strip.boundingBox())!;
    return (await place.boundingBox())!.y - (y + height);
  };
  await page.waitForFunction(() => document.querySelector('app-offline-banner'));
  await page.getByRole('button', { name: 'بیشتر', exact: true }).click();
  await expect(sheet).toBeVisible();

  await context.setOffline(true);
  await expect(strip).toBeVisible();
  await expect.poll(() => distanceTo(sheet)).toBeGreaterThan(0);
  await page.keyboard.press('Escape');
  await expect(sheet).toHaveCount(0);
  await expect.poll(() => distanceTo(page.getByRole('main').locator('> :last-child'))).toBeGreaterThan(0);
});
