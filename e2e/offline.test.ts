/*
 * Visits the home screen once, waits until the files for offline use are stored, ends the server
 * and reloads. What shows then can come from the browser alone, including who the student is.
 */
import { expect } from '@playwright/test';
import { test } from './own-server';
import { waitForOfflineFiles } from './service-worker';
import { ownLink, signUp } from './student';

test.use({ serviceWorkers: 'allow' });

test('once visited, the app starts without its server, for the student it remembers', async ({
  page,
  server,
}) => {
  await signUp(page);
  await page.goto('/home');
  const own = ownLink(page);
  await expect(own).toBeVisible();
  await waitForOfflineFiles(page);

  await server.end();
  await page.reload();
  await expect(own).toBeVisible();
  // A picture that failed to load has a natural width of 0, although its element is there.
  const coach = page.locator('app-ai-coach-teaser img').first();
  await expect
    .poll(() => coach.evaluate((picture: HTMLImageElement) => picture.naturalWidth))
    .toBeGreaterThan(0);
});
