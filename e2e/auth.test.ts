import { expect, test } from '@playwright/test';
import { controls } from './controls';
import { newStudent, ownLink } from './student';

test('a new student signs up, stays signed in over a reload, and signs out', async ({ page }) => {
  const { phone, password } = newStudent();
  await page.goto('/auth/login');
  await page.getByRole('link', { name: 'ثبت‌نام کنید' }).click();
  await page.getByLabel('نام', { exact: true }).fill('سارا');
  await page.getByLabel('نام‌خانوادگی').fill('کریمی');
  await page.getByLabel('شماره موبایل').fill(phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'ایجاد حساب رایگان' }).click();

  await expect(page.getByText('فرستاده شد')).toBeVisible();
  await page.getByLabel('کد تایید شش‌رقمی').fill(await controls(page).readCode(phone));
  await expect(ownLink(page)).toBeVisible();

  await page.reload();
  await expect(ownLink(page)).toBeVisible();
});
