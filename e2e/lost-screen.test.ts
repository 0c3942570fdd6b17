import { expect, test } from '@playwright/test';
import { signUp } from './student';

test('opens a screen at the second tap whose files were lost at the first', async ({ page, context }) => {
  await signUp(page);
  const link = page.locator('a[href="/activity"]').filter({ visible: true }).first();
  await expect(link).toBeVisible();
  let lost = 0;
  await context.route(/activity-page.*\.js|activity-.*\.js/, route => {
    if (lost++ > 0) return route.fallback();
    return route.abort();
  });
  await link.click();
  await expect(page).toHaveURL('/activity');
  await expect(page.getByRole('heading', { name: 'ثبت فعالیت' })).toBeVisible();
  expect(lost).toBeGreaterThan(1);
});
