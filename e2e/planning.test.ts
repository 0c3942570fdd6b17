/*
 * Works through the planner as a student does: writing tasks down, finishing one, deleting some
 * and loading the list. `openPlanner` brings each test that needs tasks to a known list, newest
 * first, on which the later checks of order rest. Answers of the server are held back or made to
 * fail where the screen has to show a change before it is confirmed, or take it back.
 */
import { expect, type Page, type Route, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { disturb, fail } from './disturb';
import { signUp } from './student';
import { holdTimers } from './time';

/** How long a failure is shown, in milliseconds. */
const FAILURE = 4000;

/**
 * Exact, because the name of the button that submits the form is also the beginning of the one
 * that opens it.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const rows = (page: Page) => page.getByRole('main').getByRole('listitem');
const deletion = (page: Page, title: string) =>
  rows(page).filter({ hasText: title }).getByRole('button', { name: 'حذف' });

/** The server's answer to a change of a task. */
const answer = (page: Page, method: string) =>
  page.waitForResponse(reply => reply.request().method() === method && /todos\/./.test(reply.url()));

/**
 * The empty list is awaited first, so that later rows can only be those added here. Each title
 * must reach the top before the next is entered: given A, B, C, the list reads C, B, A.
 */
async function openPlanner(page: Page, ...titles: string[]) {
  await signUp(page);
  await page.goto('/planning');
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();
  for (const title of titles) {
    await button(page, 'افزودن وظیفه').click();
    await page.getByLabel('عنوان وظیفه').fill(title);
    await button(page, 'افزودن').click();
    await expect(rows(page).first()).toContainText(title);
  }
}

test('a task is written down for a day, and done', async ({ page }) => {
  await openPlanner(page, 'تست شیمی');
  await button(page, 'افزودن وظیفه').click();
  await page.getByLabel('اولویت').selectOption('پراولویت');
  await page.getByLabel('عنوان وظیفه').fill('آزمون');
  // The draft must be in storage before the reload, or there would be nothing to restore.
  await page.waitForFunction(() => JSON.stringify(localStorage).includes('آزمون'));
  await page.reload();
  await expect(page.getByLabel('عنوان وظیفه')).toHaveValue('آزمون');

  // Both dates are accepted in the pattern below: shortly before midnight in Tehran they differ,
  // otherwise they are the same day twice.
  const days = [Date.now(), Date.now() + 600_000] // midnight may come in between
    .map(time => new Date(time).toLocaleDateString('fa-IR', { timeZone: 'Asia/Tehran' }));
  await button(page, 'تاریخ سررسید').click();
  await button(page, 'امروز').click();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await button(page, 'افزودن').click();
  await expect(rows(page).first()).toHaveText(new RegExp(`آزمون\\s*زیاد\\s*(${days.join('|')})`));
  await expect(page.getByLabel('عنوان وظیفه')).toBeHidden();

  // Listening begins before the click, and the answer is awaited before the reload, which could
  // otherwise cut the saving off. The count on the screen may change sooner.
  const done = answer(page, 'PATCH');
  await button(page, 'انجام نشده: تست شیمی').click();
  await expect(page.getByText('1/2 انجام‌شده')).toBeVisible();
  await done;
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.reload();
  await page.getByRole('tab', { name: 'انجام‌شده' }).click();
  await expect(rows(page)).toHaveText([/تست شیمی/]);
});

test('a refused deletion brings back its own task only, at its place', async ({ page }) => {
  await holdTimers(page, FAILURE);
  await openPlanner(page, 'مرور فصل ۲', 'تست شیمی', 'آزمون');
  let refuse = () => {};
  // The promise runs its function at once, so `refuse` is the real resolver before any request can
  // wait for `turn`.
  const turn = new Promise<void>(resolve => (refuse = resolve));
  const refuseLate = async (route: Route) => {
    await turn;
    await route.fulfill({ status: 500, json: { success: false } });
  };
  // Catches the first deletion alone. The second passes to the server and is finished while the
  // first still waits for its refusal.
  await page.route(/planning\/todos\/./, refuseLate, { times: 1 });
  await deletion(page, 'تست شیمی').click();
  await expect(rows(page)).toHaveCount(2);
  const deleted = answer(page, 'DELETE');
  await deletion(page, 'آزمون').click();
  await expect(rows(page)).toHaveCount(1);
  await deleted;
  refuse();
  await expect(page.getByRole('alert')).toBeVisible();
  // Of three rows the middle one was refused. It returns above the older task, and the one deleted
  // in the meantime stays away, so the list is not simply put back as it was before the first
  // deletion.
  await expect(rows(page)).toHaveText([/تست شیمی/, /مرور فصل ۲/]);
});

test('a failed load never looks like an empty list', async ({ page }) => {
  await signUp(page);
  // Set before the visit, so that the very first load fails.
  const mend = await disturb(page, /planning\/todos/, { meet: fail });
  await page.goto('/planning');
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeHidden();
  mend();
  await button(page, 'دوباره تلاش کن').click();
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();
});
