import { expect, type Page, test } from '@playwright/test';
import { disturb } from './disturb';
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

  // Once the list shows it, it no longer waits in the form.
  const lostAgain = await loseAnswer(page, '/planning/todos');
  await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
  await page.getByLabel('عنوان وظیفه').fill('شیمی');
  await add.click();
  await lostAgain();
  await page.reload();
  await expect(rows).toHaveText([/شیمی/, /فیزیک، فصل دو/]);
  await expect(page.getByLabel('عنوان وظیفه')).toBeHidden();
});

test('a to-do whose answer was lost stays when another one is written in its place', async ({ page }) => {
  await signUp(page);
  await page.goto('/planning');
  const lost = await loseAnswer(page, '/planning/todos');
  await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
  const title = page.getByLabel('عنوان وظیفه');
  const add = page.getByRole('button', { name: 'افزودن', exact: true });
  await title.fill('فیزیک');
  await add.click();
  await lost();
  await title.fill('');
  await title.fill('شیمی');
  await add.click();
  await expect(title).toBeHidden();
  await page.reload();
  await expect(page.getByRole('main').getByRole('listitem')).toHaveText([/شیمی/, /فیزیک/]);
});

test('an event whose answer was lost is there once, also when it is saved again after a reload', async ({
  page,
}) => {
  await signUp(page);
  await page.goto('/calendar');
  const editor = page.getByRole('dialog', { name: /رویداد/ });
  const openEditor = () => page.getByRole('button', { name: 'رویداد جدید، ساعت ۲۳:۰۰' }).click();
  const save = () => editor.getByRole('button', { name: 'ثبت رویداد' }).click();
  const lost = await loseAnswer(page, '/calendar/events');
  await openEditor();
  await editor.getByLabel('عنوان').fill('کلاس شیمی');
  await save();
  await lost();
  await expect(editor.getByRole('alert')).toBeVisible();
  const restore = await disturb(page, /calendar\/events\?/);
  await page.reload();
  await openEditor();
  await expect(editor.getByLabel('عنوان')).toHaveValue('کلاس شیمی');
  await save();
  await expect(editor).toBeHidden();
  restore();
  const items = page.locator('app-hours-view').getByRole('button', { name: /^کلاس شیمی/ });
  await page.reload();
  await expect(items).toHaveCount(1);
});

test('study by hand whose answer was lost is there once, with the times of the second try', async ({
  page,
}) => {
  await signUp(page);
  await page.goto('/activity?tab=manual');
  const lost = await loseAnswer(page, '/study/activities');
  await page.getByRole('button', { name: 'دیروز' }).click();
  const save = page.getByRole('button', { name: 'ثبت فعالیت' });
  await page.getByRole('button', { name: '۴۵ دقیقه' }).click();
  await save.click();
  await lost();
  await page.getByRole('button', { name: '۳۰ دقیقه' }).click();
  await save.click();
  await expect(page.getByText('دستی (بدون امتیاز): ۳۰ دقیقه')).toBeVisible();
});

test('a session whose start was not answered is started once', async ({ page }) => {
  await signUp(page);
  await page.goto('/study');
  const start = page.getByRole('button', { name: 'شروع مطالعه' });
  await expect(start).toBeVisible();
  await disturb(page, /stats\/today/); // which would show the session by itself
  const lost = await loseAnswer(page, '/study/sessions/start');
  await start.click();
  const first = await lost();
  const second = page.waitForResponse(reply => reply.url().endsWith('/study/sessions/start'));
  await start.click();
  expect(await (await second).json()).toEqual(first);
  await expect(page.getByRole('dialog', { name: 'در حال مطالعه' })).toBeVisible();
});
