import { expect, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { controls } from './controls';
import { signUp } from './student';

test('what is set holds after a reload, and a refused change goes back', async ({ page }) => {
  await signUp(page);
  await page.goto('/settings');
  await page.getByRole('button', { name: /شبانه/ }).click();
  await expect(page.getByRole('status').filter({ hasText: 'پوسته «شبانه» اعمال شد' })).toBeVisible();
  await page.getByRole('radio', { name: 'تاریک' }).click();
  await page.getByRole('button', { name: 'حریم خصوصی' }).first().click();
  await expect(page).toHaveURL(/tab=privacy/);
  const open = page.getByRole('switch', { name: 'پروفایل عمومی' });
  await open.click();
  await expect(open).toHaveAttribute('aria-checked', 'false');
  await expect(open).toBeEnabled();

  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('data-mode', 'dark');
  await expect(open).toHaveAttribute('aria-checked', 'false');

  await page.route('**/identity/profile/privacy', route => route.abort());
  const badges = page.getByRole('switch', { name: 'نمایش نشان‌ها' });
  await badges.click();
  await expect(badges).toHaveAttribute('aria-checked', 'true');
});

test('nothing can be switched before the server has said how it is', async ({ page }) => {
  await signUp(page);
  await page.route('**/identity/settings', route => route.abort());
  await page.goto('/settings?tab=privacy');
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByRole('switch', { name: 'پروفایل عمومی' })).toBeDisabled();
  await page.unroute('**/identity/settings');
  await page.getByRole('button', { name: 'دوباره امتحان کن' }).click();
  await expect(page.getByRole('switch', { name: 'پروفایل عمومی' })).toBeEnabled();
});

test('clearing local data leaves nothing of the student, in no tab', async ({ page, context }) => {
  await signUp(page);
  const other = await context.newPage();
  await other.goto('/activity');
  await other.getByRole('button', { name: 'شروع' }).first().click();
  await page.goto('/settings?tab=data');
  await page.getByRole('button', { name: 'پاک کن' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'پاک کن' }).click();
  for (const tab of [page, other]) await expect(tab).toHaveURL(/\/(auth\/login|welcome|$)/);
  const kept = await page.evaluate(() => Object.keys(localStorage));
  expect(kept.filter(key => /user|timer|owed/.test(key))).toEqual([]);
  await page.goto('/home');
  await expect(page).toHaveURL(/\/(auth\/login|welcome)/);
});

test('a new password can be set from the account tab, which one comes back to', async ({ page }) => {
  const { phone } = await signUp(page);
  await page.goto('/settings?tab=account');
  await page.getByRole('link', { name: 'تغییر' }).click();
  await page.getByRole('button', { name: /کد/ }).first().click();
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
  const code = await controls(page).readCode(phone);
  await page.getByRole('textbox').first().pressSequentially(code);
  await page.getByLabel('رمز عبور جدید', { exact: false }).first().fill('another horse 2');
  await page.getByLabel('تکرار', { exact: false }).first().fill('another horse 2');
  await page.getByRole('button', { name: 'تغییر رمز عبور' }).click();
  await page.getByRole('button', { name: 'ورود به حساب' }).click();
  await expect(page).toHaveURL(/settings\?tab=account/);
});

for (const tab of ['appearance', 'account', 'notifications', 'study', 'data', 'about']) {
  test(`the tab ${tab} can be used by everybody`, async ({ page }) => {
    await signUp(page);
    await page.goto(`/settings?tab=${tab}`);
    await expect(page.locator('.settings-main h2').first()).toBeVisible();
    expect(await findAccessibilityFaults(page, '.main-content')).toEqual([]);
  });
}
