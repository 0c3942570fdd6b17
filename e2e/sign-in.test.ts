/*
 * Walks a new user through the forms themselves, from sign-up with a texted code to sign-out, with
 * a reload between to show that the session outlives the document.
 */
import { expect, test } from '@playwright/test';
import { controls } from './controls';

test('a new user signs up, stays signed in over a reload, and signs out', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('tab', { name: 'ثبت‌نام' }).click();
  await page.getByLabel('نام', { exact: true }).fill('سارا');
  await page.getByLabel('نام خانوادگی').fill('کریمی');
  await page.getByLabel('شماره موبایل').fill('۰۹۱۲۱۱۱۱۱۱۱');
  await page.getByLabel('رمز عبور').fill('correct horse 1');
  await page.getByRole('button', { name: 'ساخت حساب' }).click();
  const code = page.getByLabel('کدی که با پیامک');
  await expect(code).toBeVisible();
  // The number was typed in Persian digits but is looked up in Latin ones, so the app has to
  // convert it for the code to be found.
  await code.fill(await controls(page).readCode('09121111111'));
  await page.getByRole('button', { name: 'تأیید' }).click();
  await expect(page.getByRole('heading', { name: 'سلام سارا' })).toBeVisible();

  await page.reload();
  await expect(page.getByRole('heading', { name: 'سلام سارا' })).toBeVisible();
  await page.getByRole('button', { name: 'خروج' }).click();
  await expect(page).toHaveURL('/auth/login');
});
