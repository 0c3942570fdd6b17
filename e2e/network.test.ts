import { expect, test } from '@playwright/test';
import { signUp } from './student';

test('says that the network is gone, and when it is back', async ({ page, context }) => {
  await signUp(page);
  const strip = page.locator('app-offline-banner section');
  await expect(page.locator('#app-splash')).toHaveCount(0);
  await page.waitForFunction(() => document.querySelector('app-offline-banner'));

  await context.setOffline(true);
  await expect(strip).toContainText('اینترنت شما قطع است');
  const header = (await page.locator('header').first().boundingBox())!;
  await expect.poll(async () => (await strip.boundingBox())!.y).toBeGreaterThanOrEqual(header.height); // it slides in
  await strip.getByRole('button', { name: 'دوباره امتحان کنید' }).click();
  await expect(strip).toContainText('در حال بررسی...');
  await strip.getByRole('button', { name: 'بستن' }).click();
  await expect(strip).toHaveCount(0);

  await context.setOffline(false);
  await expect(strip).toContainText('دوباره وصل شد');
  await expect(strip).toHaveCount(0);
});
