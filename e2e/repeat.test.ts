import { expect, type Page, test } from '@playwright/test';
import { signUp } from './student';

/** The server does what the next POST to this path asks, and its answer is lost. Gives that answer. */
async function loseAnswer(page: Page, path: string) {
  const lost = page.waitForEvent('requestfailed', request => request.url().endsWith(path));
  let isDone = false;
  let answer: unknown;
  await page.route(`**${path}`, async route => {
    if (isDone || route.request().method() !== 'POST') return route.fallback();
    isDone = true;
    answer = await (await route.fetch()).json();
    await route.abort();
  });
  return () => lost.then(() => answer);
}

test('a to-do whose answer was lost is there once, as it was written last', async ({ page }) => {
  await signUp(page);
  await page.goto('/planning');
  await expect(page.getByText('وظیفه‌ای یافت نشد')).toBeVisible();
  const lost = await loseAnswer(page, '/planning/todos');
  await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
  const add = page.getByRole('button', { name: 'افزودن', exact: true });
  await page.getByLabel('عنوان وظیفه').fill('فیزیک');
  await add.click();
  await lost();
  await page.getByLabel('عنوان وظیفه').fill('فیزیک، فصل دو');
  await add.click();

  const rows = page.getByRole('main').getByRole('listitem');
  await expect(rows).toHaveText([/فیزیک، فصل دو/]);
  await page.reload();
  await expect(rows).toHaveText([/فیزیک، فصل دو/]);
});

test('a session whose start was not answered is started once', async ({ page }) => {
  await signUp(page);
  await page.goto('/study');
  const lost = await loseAnswer(page, '/study/sessions/start');
  const start = page.getByRole('button', { name: 'شروع مطالعه' });
  await start.click();
  const first = await lost();
  const second = page.waitForResponse(reply => reply.url().endsWith('/study/sessions/start'));
  await start.click();
  expect(await (await second).json()).toEqual(first);
  await expect(page.getByRole('dialog', { name: 'در حال مطالعه' })).toBeVisible();
});
