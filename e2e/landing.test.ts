/*
 * Walks through the public pages as a visitor would and checks what is reached, where it stands on
 * the screen and where the focus goes. The tests share no state: each gets a new page, sets the
 * screen size or network routes it needs, and only then loads. Positions and sections that may
 * still move are read with retrying checks, while a plain `expect` reads a value once the page has
 * settled. Two tests hold back or drop the requests matching `landing-rest` to see how the first
 * screen copes.
 */
import { expect, test, type Page } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';

/**
 * Returns the array at once and fills it later, so call this before the first `goto` and read the
 * result at the end. Errors thrown before the listener is attached would be missed.
 */
const faultsOf = (page: Page) => {
  const faults: string[] = [];
  page.on('pageerror', error => faults.push(error.message));
  return faults;
};

test('a visitor finds every section, and the way in', async ({ page }) => {
  const faults = faultsOf(page);
  await page.emulateMedia({ reducedMotion: 'no-preference' }); // sections glide in
  await page.goto('/');
  await expect(page.getByRole('heading', { level: 1 })).toContainText('پیشرفت کن');
  await page.setViewportSize({ width: 390, height: 844 });
  const menu = page.getByRole('dialog', { name: 'منو' });
  for (const [label, heading] of [
    ['ویژگی‌ها', 'هرچه برای یادگیری بهتر لازم داری'],
    ['اتاق و میدان', 'با هم درس بخوانید، با هم حرف بزنید'],
    ['پیشرفت', 'انگیزه‌ای که هر روز تازه می‌شود'],
    ['دانلود', 'روی هر دستگاهی، همیشه همراهت'],
  ] as const) {
    await page.getByRole('button', { name: 'باز کردن منو' }).click();
    await menu.getByRole('button', { name: label, exact: true }).click();
    // Asks that the menu has left the DOM, not merely that it is hidden. The next round opens it
    // anew.
    await expect(menu).toHaveCount(0);
    await expect(page.getByRole('heading', { name: heading })).toBeInViewport();
  }
  await page.getByRole('button', { name: 'برگشت به بالای صفحه' }).click();
  await page.getByRole('link', { name: 'ورود به نسخه‌ی وب' }).first().click();
  await expect(page).toHaveURL(/\/auth\/login/);
  // Checked last, so that an error thrown during any of the scrolling or on the way to the login
  // page fails the test too.
  expect(faults).toEqual([]);
});

test('an address with a section opens it below the bar', async ({ page }) => {
  await page.goto('/#download');
  const heading = page.getByRole('heading', { name: 'روی هر دستگاهی، همیشه همراهت' });
  await expect(heading).toBeInViewport();
  const bar = await page.locator('.lp-bar').boundingBox();
  // The heading is measured again at each try, because scrolling may not have ended. Both numbers
  // count from the top of the viewport: with a bar 64 pixels high, a heading at 64 fails and one
  // at 65 passes.
  await expect.poll(async () => (await heading.boundingBox())!.y).toBeGreaterThan(bar!.height);
});

test('back leads to where the visitor was', async ({ page }) => {
  await page.goto('/');
  const question = page.getByText('آیا استفاده از کتاوو رایگان است؟');
  await question.scrollIntoViewIfNeeded();
  const place = () => page.evaluate(() => Math.round(scrollY));
  // At once, as the page may still move, and by the page itself: a test's click would first scroll to the link.
  const before = await page.getByRole('link', { name: 'تماس با ما' }).evaluate((link: HTMLElement) => {
    link.click();
    return Math.round(scrollY);
  });
  // Without this a page that had stayed at the top would pass as well, since going back would only
  // compare 0 with 0.
  expect(before).toBeGreaterThan(1000);
  await expect(page.getByRole('heading', { name: 'تماس با ما' })).toBeVisible();
  await page.goBack();
  await expect(question).toBeInViewport();
  await expect.poll(place).toBe(before);
});

test('on a phone the cards of the first screen are in their place before the rest has come', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  let letIn = () => {};
  // The promise runs its callback at once, so `letIn` is already the real resolver when the route
  // below is set. Requests that match wait for this one promise, and those coming after it is
  // resolved pass straight through.
  const isLetIn = new Promise<void>(resolve => (letIn = resolve));
  await page.route(/landing-rest/, route => isLetIn.then(() => route.continue()));
  await page.goto('/');
  const places = () =>
    page
      .locator('.lp-float')
      .evaluateAll(cards => cards.slice(0, 2).map(card => card.getBoundingClientRect().x));
  await expect(page.locator('.lp-float')).toHaveCount(2);
  const before = await places();
  letIn();
  // Counting starts at 0, so this is the third card. Its arrival proves that the held part is
  // rendered; comparing earlier would prove nothing.
  await expect(page.locator('.lp-float').nth(2)).toBeAttached();
  expect(await places()).toEqual(before);
});

test('a section that a bad line lost at first still comes when it is asked for', async ({ page }) => {
  let asked = 0;
  // The counter is read before it grows: the first request sees 0 and is aborted, the second sees
  // 1 and goes through, as do later ones.
  await page.route(/landing-rest/, route => (asked++ ? route.continue() : route.abort()));
  await page.goto('/');
  await expect(page.locator('#ketavo-icon-sprite')).toBeAttached();
  await page.getByRole('button', { name: 'دانلود', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'روی هر دستگاهی، همیشه همراهت' })).toBeInViewport();
  expect(asked).toBeGreaterThan(1);
});

test('the menu keeps the focus until Escape closes it', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto('/');
  const opener = page.getByRole('button', { name: 'باز کردن منو' });
  await opener.press('Enter');
  const menu = page.getByRole('dialog', { name: 'منو' });
  await expect(menu).toBeFocused();
  expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);
  // Going back from the dialog itself must land on its last control, and one step forward from
  // there on its first. Together they show that the focus goes round in both directions.
  await page.keyboard.press('Shift+Tab');
  await expect(menu.getByRole('link', { name: 'ورود به حساب' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(menu.getByRole('button', { name: 'بستن منو' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  await expect(opener).toBeFocused();
});

test('says that the certificate is missing, and gives the focus back', async ({ page }) => {
  await page.goto('/');
  const opener = page.getByRole('button', { name: 'مشاهده مجوز شرکت‌های خلاق' });
  await opener.click();
  await expect(page.getByRole('alert')).toHaveText(/فایل مجوز در حال حاضر در دسترس نیست/);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: 'مجوز شرکت‌های خلاق' })).toBeHidden();
  await expect(opener).toBeFocused();
});

// A test for each path, so that a fault on one page names it and the others are still checked.
for (const path of ['/', '/schools', '/landing-parents', '/contact']) {
  test(`${path} can be used by everybody`, async ({ page }) => {
    await page.goto(path);
    await expect(page.locator('footer')).toBeAttached();
    expect(await findAccessibilityFaults(page)).toEqual([]);
  });
}

test('on a phone the page for parents has its sections and the way to us in a menu', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await page.goto('/landing-parents');
  const opener = page.getByRole('button', { name: 'منو', exact: true });
  // A ratio of 1 wants the whole button on the narrow screen; one cut off at the edge fails.
  await expect(opener).toBeInViewport({ ratio: 1 });
  const menu = page.getByRole('navigation', { name: 'منو' });
  await opener.click();
  await menu.getByRole('button', { name: 'سوال‌ها' }).click();
  await expect(menu).toBeHidden();
  await expect(page.getByRole('heading', { name: 'سوالات متداول' })).toBeInViewport();
  await opener.click();
  await menu.getByRole('link', { name: 'درخواست فعال‌سازی' }).click();
  await expect(page).toHaveURL('/contact');
});

test('on the page for schools one answer is open at a time', async ({ page }) => {
  await page.goto('/schools');
  const questions = page.locator('#faq button');
  const open = () => questions.evaluateAll(all => all.map(each => each.ariaExpanded));
  await expect(questions.first()).toHaveAttribute('aria-expanded', 'true');
  await questions.nth(2).click();
  // Comparing the whole list shows both effects of one click: the third answer opens and the
  // first, open from the start, closes. A second click on the third leaves none open.
  await expect.poll(open).toEqual(['false', 'false', 'true', 'false']);
  await questions.nth(2).click();
  await expect.poll(open).toEqual(['false', 'false', 'false', 'false']);
});
