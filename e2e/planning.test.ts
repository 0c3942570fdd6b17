import { expect, type Page, type Route, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { signUp } from './student';
import { holdTimers } from './time';

/** How long a failure is shown, in milliseconds. */
const FAILURE = 4000;

/** The server's answer to a change of a task. */
const answer = (page: Page, method: string) =>
  page.waitForResponse(reply => reply.request().method() === method && /todos\/./.test(reply.url()));

test('plans, does and deletes, and takes back only what the server refused', async ({ page }) => {
  await holdTimers(page, FAILURE);
  await signUp(page);
  await page.goto('/planning');
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();

  const rows = page.getByRole('main').getByRole('listitem');
  const add = async (title: string) => {
    await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
    await page.getByLabel('عنوان وظیفه').fill(title);
    await page.getByRole('button', { name: 'افزودن', exact: true }).click();
    await expect(rows.first()).toContainText(title);
  };
  await add('مرور فصل ۲');
  await add('تست شیمی');

  await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
  await page.getByLabel('عنوان وظیفه').fill('آزمون');
  await page.waitForFunction(() => JSON.stringify(localStorage).includes('آزمون'));
  await page.reload();
  await expect(page.getByLabel('عنوان وظیفه')).toHaveValue('آزمون');
  const days = [Date.now(), Date.now() + 600_000] // midnight may come in between
    .map(time => new Date(time).toLocaleDateString('fa-IR', { timeZone: 'Asia/Tehran' }));
  await page.getByRole('button', { name: 'تاریخ سررسید' }).click();
  await page.getByRole('button', { name: 'امروز' }).click();
  await page.getByLabel('اولویت').selectOption('فوری');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.getByRole('button', { name: 'افزودن', exact: true }).click();
  await expect(rows.first()).toContainText('آزمون');
  await expect(rows.first()).toContainText(new RegExp(days.join('|')));

  const done = answer(page, 'PATCH');
  await page.getByRole('button', { name: 'انجام نشده: تست شیمی' }).click();
  await expect(page.getByText('1/3 انجام‌شده')).toBeVisible();
  await done;
  expect(await findAccessibilityFaults(page)).toEqual([]);

  // The refused one stands again where it was, and the one deleted meanwhile stays away.
  let refuse = () => {};
  const turn = new Promise<void>(resolve => (refuse = resolve));
  const answerLate = async (route: Route) => {
    await turn;
    await route.fulfill({ status: 500, json: { success: false } });
  };
  await page.route(/planning\/todos\/./, answerLate, { times: 1 });
  await rows.nth(1).getByRole('button', { name: 'حذف' }).click();
  await expect(rows).toHaveCount(2);
  const deleted = answer(page, 'DELETE');
  await rows.nth(0).getByRole('button', { name: 'حذف' }).click();
  await expect(rows).toHaveCount(1);
  await deleted;
  refuse();
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(rows).toHaveText([/تست شیمی/, /مرور فصل ۲/]);

  await page.reload();
  await expect(rows).toHaveText([/تست شیمی/, /مرور فصل ۲/]);
  await page.getByRole('tab', { name: 'انجام‌شده' }).click();
  await expect(rows).toHaveText([/تست شیمی/]);

  // The second tap would meet the row that has moved up.
  await page.getByRole('tab', { name: 'همه' }).click();
  await rows.first().getByRole('button', { name: 'حذف' }).dblclick();
  await expect(rows).toHaveText([/مرور فصل ۲/]);
});

test('a failed load never looks like an empty list', async ({ page }) => {
  await signUp(page);
  await page.route(/planning\/todos/, route => route.fulfill({ status: 500 }));
  await page.goto('/planning');
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeHidden();
  await page.unroute(/planning\/todos/);
  await page.getByRole('button', { name: 'دوباره تلاش کن' }).click();
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();
});
