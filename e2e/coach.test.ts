/*
 * Tests the conversation with the coach and the exam beside it: answers drawn from logged study,
 * the layout on small screens, recovery from a failed reply, and use by keyboard alone. The three
 * locators at the top are shared and look at the page anew each time they are used, so they follow
 * the conversation as it grows. Real answers come from the test's own server, except where the
 * test of replies puts its own in their place.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { doubleTap } from './mouse';
import { test } from './own-server';
import { logElsewhere, signUp } from './student';
import { noon, setTime } from './time';

const field = (page: Page) => page.getByLabel('پیام برای تاویک');
const answers = (page: Page) => page.getByRole('article', { name: 'پیام تاویک' });
const next = (page: Page) => page.getByRole('list', { name: 'پرسش‌های بعدی' });

test('answers from what was studied, and goes on from there by keyboard', async ({ page }) => {
  await setTime(page, noon);
  const student = await signUp(page);
  await logElsewhere(page, student, { minutes: 40, subjectName: 'فیزیک' });
  await page.goto('/home');
  await page.getByRole('link', { name: /ورود به تاویک/ }).click();
  const starters = page.getByRole('list', { name: 'پرسش‌های آماده' });
  // Waits until the starters have arrived, so that the check below sees the filled screen.
  await expect(starters.getByRole('button')).not.toHaveCount(0);
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await field(page).fill('چقدر فیزیک خوندم؟');
  await page.keyboard.press('Enter');
  await expect(answers(page)).toContainText('۴۰ دقیقه');
  await expect(starters).toBeHidden();
  await next(page).getByRole('button').first().press('Enter');
  // The suggestion was sent as a question of its own, so a second answer joins the first.
  await expect(answers(page)).toHaveCount(2);
  // The suggestions return once the reply is complete, so waiting for them keeps the next question
  // from being sent too early.
  await expect(next(page)).toBeVisible();

  await field(page).fill('قانون اهم چیست؟');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('img', { name: 'فرمول: V = IR' })).toBeVisible();
  await expect(next(page)).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await page.getByRole('button', { name: 'گفتگوی تازه' }).click();
  await page.getByRole('button', { name: 'شروع تازه' }).click();
  await expect(starters).toBeVisible();
});

test('a new conversation begins with its greeting on a short phone, and has room on one held sideways', async ({
  page,
}) => {
  await page.setViewportSize({ width: 360, height: 560 });
  await signUp(page);
  await page.goto('/tavik');
  await expect(page.getByRole('list', { name: 'پرسش‌های آماده' }).getByRole('button')).not.toHaveCount(0);
  await expect(page.getByText('سلام! هر سؤالی داری بپرس.')).toBeInViewport();
  await page.setViewportSize({ width: 740, height: 360 });
  // Measures the conversation itself, without the field and the bars around it. It is polled
  // because the layout settles some time after the size changes.
  const height = async () => (await page.getByRole('log').boundingBox())!.height;
  await expect.poll(height).toBeGreaterThan(130);
  await expect(field(page)).toBeInViewport();

  await field(page).fill('سلام');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('button', { name: 'گفتگوی تازه' })).toBeVisible();
  await page.setViewportSize({ width: 568, height: 320 });
  await expect.poll(height).toBeGreaterThan(100);
});

test('a reply leads to screens of the app, and a failed question can be sent again', async ({ page }) => {
  await signUp(page);
  await page.goto('/tavik');
  const chat = '**/tavik/chat';
  let answer = () => {};
  // The executor runs at once, so `answer` is already the real resolver when it is called below.
  const isPressedTwice = new Promise<void>(resolve => (answer = resolve));
  await page.route(chat, async route => {
    // Holds the reply until both taps are over, so the second one lands while the first question
    // is still on its way.
    await isPressedTwice;
    await route.fulfill({ status: 502, json: { success: false, errorCode: 'Tavik.ProviderUnavailable' } });
  });
  await field(page).fill('سلام');
  await doubleTap(page.getByRole('button', { name: 'ارسال پیام' }));
  answer();
  // The locator must match a single element, so two alerts would fail here as well.
  await expect(page.getByRole('alert')).toHaveText('تاویک الان جواب نمی‌دهد. کمی بعد دوباره بفرست.');

  // Holds a link, a block of code and a table, each of which is looked for below as a real element
  // rather than as text.
  const reply =
    'در [برنامه‌ات](/planning) ببین.\n\n```python\nprint("a")\n```\n\n| a | b |\n|---|---|\n| 1 | 2 |';
  // The route added last is asked first, so this one takes over from the failing one without
  // removing it.
  await page.route(chat, route => route.fulfill({ json: { success: true, data: { reply, followUps: [] } } }));
  await page.getByRole('button', { name: 'دوباره بفرست' }).click();
  await expect(page.getByRole('table')).toContainText('b');
  await expect(page.locator('.tk-string')).toHaveText('"a"');
  await expect(page.getByRole('button', { name: 'دوباره جواب بده' })).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.getByRole('link', { name: 'برنامه‌ات' }).click();
  await expect(page).toHaveURL(/\/planning$/);
});

/** Walks on from where the focus is, as without a mouse. */
async function tabTo(page: Page, target: Locator) {
  await expect(target).toBeEnabled(); // or the focus would pass it by
  // The limit ends the walk when the target cannot be reached, as the focus could otherwise go
  // round forever. A target that already has the focus is not noticed until the walk comes back to
  // it.
  for (let steps = 0; steps < 60; steps++) {
    await page.keyboard.press('Tab');
    if (await target.evaluate(element => element === document.activeElement)) return;
  }
  throw new Error('No key leads there.');
}

test('an exam is chosen, taken and handed in by keyboard alone', async ({ page }) => {
  await signUp(page);
  await page.goto('/tavik');
  await tabTo(page, page.getByRole('tab', { name: 'گفت‌وگو' }));
  // In a page read from right to left, the left arrow moves on from the conversation to the exam
  // beside it.
  await page.keyboard.press('ArrowLeft');
  await tabTo(page, page.getByLabel('موضوع'));
  await page.keyboard.type('مشتق');
  await page.keyboard.press('Enter');
  const bar = page.getByRole('progressbar');
  // No number of questions is chosen here, so this counts on an exam having ten by default.
  for (let asked = 1; asked <= 10; asked++) {
    // Waits for the new question to be shown, or the walk could end on a choice of the previous
    // one.
    await expect(bar).toHaveAttribute('aria-valuenow', String(asked));
    await tabTo(page, page.locator('.choice').nth(1));
    await page.keyboard.press('Enter');
    // The button to move on carries another name at the tenth question, where it hands the exam
    // in.
    await tabTo(page, page.getByRole('button', { name: asked < 10 ? 'بعدی' : 'ثبت پاسخ‌ها' }));
    await page.keyboard.press('Enter');
  }
  await expect(page.getByText('نوبت ۱')).toBeVisible();
  await tabTo(page, page.getByRole('button', { name: 'آزمون‌های من' }));
});
