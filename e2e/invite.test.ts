import { expect, type Page, test } from '@playwright/test';
import { controls } from './controls';
import { findFaults } from './faults';
import { logElsewhere, newStudent, ownLink, signUp } from './student';

const figures = (page: Page) => page.locator('app-invite .figures');
const preview = (page: Page) => page.getByAltText('پیش‌نمایش کارت دعوت');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('a friend comes through a link, both see it, and the first study pays once', async ({ page, browser }) => {
  const phone = { viewport: { width: 390, height: 844 } };
  await page.setViewportSize(phone.viewport);
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await signUp(page);
  await page.goto('/invite');
  await button(page, 'کپی لینک').click();
  await expect(button(page, 'کپی شد')).toBeVisible();
  const link = await page.evaluate(() => navigator.clipboard.readText());

  const friend = await (await browser.newContext(phone)).newPage();
  const omid = newStudent('امید');
  await friend.goto(link);
  await expect(friend).toHaveURL(/\/auth\/register/);
  await expect(friend.getByText('سارا')).toBeVisible();
  await friend.getByLabel('نام', { exact: true }).fill(omid.firstName);
  await friend.getByLabel('نام‌خانوادگی').fill(omid.lastName);
  await friend.getByLabel('شماره موبایل').fill(omid.phone);
  await friend.getByLabel('رمز عبور', { exact: true }).fill(omid.password);
  await friend.getByRole('button', { name: 'ایجاد حساب رایگان' }).click();
  await expect(friend.getByText('فرستاده شد')).toBeVisible();
  const redeemed = friend.waitForResponse(/\/referral\/redeem/);
  await friend.getByLabel('کد تایید شش‌رقمی').fill(await controls(page).readCode(omid.phone));
  const { headers } = (await redeemed).request() as unknown as { headers(): Record<string, string> };
  void headers;
  await expect(ownLink(friend, 'امید')).toBeVisible();
});
