/*
 * Works through the app with the keyboard and watches where the focus goes. The rule behind these
 * tests is that a screen starts with the focus on its heading, and that the focus stays within the
 * screen or dialog when the element holding it disappears. Some keys are pressed on a located
 * element, which focuses it first; others go to whatever has the focus, so they also prove that it
 * was in the right place.
 */
import { expect, type Page, test } from '@playwright/test';
import { signUp } from './student';

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true, level: 1 });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('a study session is started by keyboard alone', async ({ page }) => {
  await signUp(page);
  await page.goto('/study');
  await expect(heading(page, 'مطالعه')).toBeFocused();
  // Waits for a second subject, without which the arrow key would have nowhere to go.
  await expect(page.getByRole('radio').nth(1)).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('radio', { name: 'همه' })).toBeFocused();
  // The page reads from right to left, so the left arrow chooses the next subject.
  await page.keyboard.press('ArrowLeft');
  await expect(page.getByRole('radio').nth(1)).toBeChecked();
  const subject = await page.getByRole('radio').nth(1).innerText();
  await page.keyboard.press('Tab');
  await expect(button(page, 'شروع مطالعه')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: 'در حال مطالعه' })).toContainText(subject.trim());
});

test('a new screen has the focus and can be scrolled, and one key skips the navigation', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 600 });
  await signUp(page);
  await page.goto('/home');
  await expect(heading(page, 'خانه')).toBeFocused();
  await page.getByRole('link', { name: 'تنظیمات' }).first().press('Enter');
  await expect(heading(page, 'تنظیمات')).toBeFocused();
  await expect(page.getByRole('button', { name: /شبانه/ })).toBeVisible();
  await page.keyboard.press('PageDown');
  // The main element scrolls, not the window. PageDown reaches it because the focus is on the
  // heading inside, and polling allows for smooth scrolling.
  const scrolled = () => page.getByRole('main').evaluate(({ scrollTop }) => scrollTop);
  await expect.poll(scrolled).toBeGreaterThan(100);

  const skip = button(page, 'پرش به محتوا');
  await skip.press('Enter');
  // The press after the skip button must land in the content and not on the next link of the
  // navigation.
  await page.keyboard.press('Tab');
  await expect(page.getByRole('main').locator(':focus')).toHaveCount(1);
});

/**
 * Each case opens `path`, and `press` makes the focused element disappear. `what` completes the
 * name of the test, and `then` is text expected in the element that has the focus afterwards.
 */
const vanishing: [what: string, path: string, press: (page: Page) => Promise<void>, then?: string][] = [
  [
    'the form of a task',
    '/planning',
    async page => {
      await button(page, 'افزودن وظیفه').press('Enter');
      await page.getByLabel('عنوان وظیفه').fill('مرور');
      await button(page, 'افزودن').press('Enter');
    },
    'افزودن وظیفه',
  ],
  [
    'a deleted task',
    '/planning',
    async page => {
      await button(page, 'افزودن وظیفه').click();
      await page.getByLabel('عنوان وظیفه').fill('مرور');
      await button(page, 'افزودن').press('Enter');
      await button(page, 'حذف').press('Enter');
      // Until the task is gone its button may still have the focus, and the check that follows
      // would look too early.
      await expect(button(page, 'حذف')).toHaveCount(0);
    },
    'برنامه‌ریزی',
  ],
  [
    'the form of a note',
    '/knowledge',
    async page => {
      await button(page, 'یادداشت جدید').press('Enter');
      await page.getByLabel('عنوان یادداشت').fill('مرور');
      await button(page, 'ذخیره').press('Enter');
      await expect(page.getByText('مرور')).toBeVisible();
    },
  ],
  [
    'the button that starts the music',
    '/activity',
    async page => {
      await button(page, 'پخش موسیقی برای تمرکز').press('Enter');
      await expect(button(page, 'لیست آهنگ‌ها')).toBeVisible();
    },
  ],
  [
    'a suggested question',
    '/tavik',
    async page => {
      await page.getByRole('list', { name: 'پرسش‌های آماده' }).getByRole('button').first().press('Enter');
      await expect(page.getByRole('article', { name: 'پیام تاویک' })).not.toHaveCount(0);
    },
  ],
];
for (const [what, path, press, then = ''] of vanishing) {
  test(`the focus stays on the screen when ${what} vanishes`, async ({ page }) => {
    await signUp(page);
    await page.goto(path);
    await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
    await press(page);
    // If the focus falls back to the body, nothing inside main matches and the expectation runs
    // out of time.
    await expect(page.getByRole('main').locator(':focus')).toContainText(then);
  });
}

test('a dialog opened at once keeps the focus when its button vanishes, and gives it back', async ({
  page,
}) => {
  await signUp(page);
  await page.goto('/tools');
  // Looked for within the list, as this button has to be found again when the dialog of the same
  // name has closed.
  const card = page.getByRole('listitem').getByRole('button', { name: 'هدف هفتگی' });
  await card.press('Enter');
  await button(page, 'ویرایش هدف').press('Enter'); // the form takes its place
  await expect(page.getByLabel('دقیقه در هفته')).toBeVisible();
  await expect(page.getByRole('dialog', { name: 'هدف هفتگی' }).locator(':focus')).toHaveCount(1);
  await page.keyboard.press('Escape');
  await expect(card).toBeFocused();
});

test('a link that is followed as soon as it is there leads to the heading', async ({ page }) => {
  await signUp(page);
  // A handler that neither answers nor aborts leaves the request pending, so these scripts do not
  // arrive during the test.
  await page.route('**/background-services-*.js', () => {}); // they come later, on a bad line
  await page.goto('/home');
  await page.getByRole('link', { name: 'تنظیمات' }).first().press('Enter');
  await expect(heading(page, 'تنظیمات')).toBeFocused();
});

test('on a phone the dock covers nothing that has the focus', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 600 });
  await signUp(page);
  await page.goto('/settings');
  await expect(page.getByRole('button', { name: /شبانه/ })).toBeVisible();
  await expect(heading(page, 'تنظیمات')).toBeFocused();
  // The dock's upper edge, measured from the top of the window like the boxes below, so the two
  // can be compared directly.
  const dock = (await page.getByRole('navigation', { name: 'ناوبری اصلی' }).boundingBox())!.y;
  const focused = page.getByRole('main').locator(':focus');
  let lowest = 0;
  for (let stop = 0; stop < 25; stop++) {
    await page.keyboard.press('Tab');
    // Has a box only while the focus is inside main, so the 25 stops must not lead out of it.
    const { y, height } = (await focused.boundingBox())!;
    // Keeps the lowest bottom edge seen: a control at 480 with a height of 44 counts as 524.
    // Ending exactly at the dock is still allowed.
    lowest = Math.max(lowest, y + height);
  }
  expect(lowest).toBeLessThanOrEqual(dock);
});
