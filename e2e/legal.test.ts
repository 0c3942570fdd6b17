/*
 * Checks the legal documents in both their forms, as a sheet over the login form and as pages with
 * addresses of their own. `distance` serves both, measuring where a clause stands once a link or
 * an address has led to it. The tests also follow what surrounds the texts: the typed form and the
 * focus after closing, a retry after a lost connection, and whether the cookies really set agree
 * with the policy.
 */
import { expect, test, type Page } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { signUp } from './student';

const phone = { viewport: { width: 390, height: 844 } };

/** How far below the top of the screen, or of the sheet's text, a clause begins. */
const distance = (page: Page, id: string) =>
  page.locator(`#${id}`).evaluate(clause => {
    // Outside a sheet `closest` finds nothing and the distance counts from the top of the
    // viewport. Inside one, the top of its text is taken off: a clause at 216 in a text that
    // begins at 200 gives 16.
    const sheet = clause.closest('[role=dialog] .body');
    return Math.round(clause.getBoundingClientRect().top - (sheet?.getBoundingClientRect().top ?? 0));
  });

test.describe('on a phone', () => {
  test.use(phone);

  test('the terms open over a half-filled form, which keeps what was typed', async ({ page }) => {
    await page.goto('/auth/login');
    const number = page.getByLabel('شماره موبایل');
    await number.fill('0912345');
    // The field turns the digits into Persian ones and groups them, so 0912345 reads ۰۹۱۲ ۳۴۵,
    // with or without a space at the end. The same pattern is checked again after the sheet has
    // closed.
    const typed = /^۰۹۱۲ ۳۴۵ ?$/;
    await expect(number).toHaveValue(typed);

    const link = page.getByRole('link', { name: 'قوانین', exact: true });
    await link.click();
    const sheet = page.getByRole('dialog', { name: 'قوانین و مقررات' });
    await expect(sheet.getByRole('button', { name: 'بستن' })).toBeFocused();
    await sheet.getByRole('link', { name: 'بند ۷' }).click();
    await expect.poll(() => distance(page, 'sheet-profile-rules')).toBe(16);
    expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);

    await sheet.getByRole('link', { name: 'سیاست حفظ حریم خصوصی' }).first().click();
    await expect(page.getByRole('dialog', { name: 'حریم خصوصی' })).toBeVisible();
    // The second document takes the place of the first in the open sheet and has to begin at its
    // top, not at the depth to which the first was scrolled.
    await expect.poll(() => distance(page, 'sheet-intro')).toBe(0);
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(link).toBeFocused();
    await expect(page).toHaveURL('/auth/login');
    await expect(number).toHaveValue(typed);
  });

  test('the folded contents lead to a clause and fold again', async ({ page }) => {
    await page.goto('/terms');
    await page.getByText('فهرست مطالب').first().click();
    await page.getByRole('link', { name: '۱۲. دستیار تاویک' }).click();
    await expect.poll(() => distance(page, 'tavik-ai')).toBe(16);
    await expect(page.locator('details')).not.toHaveAttribute('open');
    await page.getByRole('button', { name: 'بازگشت به بالای صفحه' }).click();
    await expect(page.getByRole('heading', { level: 1 })).toBeInViewport();
  });
});

test('a link that failed without a connection works when it is back', async ({ page, context }) => {
  await page.goto('/auth/login');
  const link = page.getByRole('link', { name: 'قوانین', exact: true });
  await link.waitFor();
  await expect(page.locator('app-root-overlays')).toBeAttached(); // what shows it comes after the first screen
  await context.setOffline(true);
  // Listening starts before the click, as the request may fail before the next line runs. Waiting
  // for the failure before going online again makes sure that the first try was really lost.
  const failure = page.waitForEvent('requestfailed', request => request.url().includes('legal-sheet'));
  await link.click();
  await failure;
  await context.setOffline(false);
  await link.click();
  await expect(page.getByRole('dialog', { name: 'قوانین و مقررات' })).toBeVisible();
});

test('a clause has an address, and the contents show where the reader is', async ({ page }) => {
  await page.goto('/terms#voice');
  await expect.poll(() => distance(page, 'voice')).toBe(16);
  const contents = page.getByRole('complementary', { name: 'فهرست مطالب' });
  await expect(contents.locator('[aria-current]')).toHaveText(/^۹\. /);
  expect(await findAccessibilityFaults(page, 'body')).toEqual([]);

  await page.getByRole('navigation', { name: 'سندهای حقوقی' }).getByText('کوکی‌ها').click();
  await expect(page).toHaveTitle('کوکی‌ها | کتاوو');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/^بخش سوم/);
  await expect(page.locator('link[rel=canonical]')).toHaveAttribute('href', /\/cookies$/);
  await page.getByRole('button', { name: 'بازگشت', exact: true }).click();
  await expect(page).toHaveURL('/terms#voice');
});

test('the cookie policy names every cookie that a student gets', async ({ page, context }) => {
  await signUp(page);
  const cookies = await context.cookies();
  // `expires` is in seconds since 1970, hence the division of `Date.now()`. Rounding to days hides
  // the moments since the sign-up. A cookie without an end has -1 there and would give a large
  // negative number, which fails the comparison.
  const days = cookies.map(({ expires }) => Math.round((expires - Date.now() / 1000) / 86_400));
  // The order needs a numeric comparison: the default sort compares text and would put 365 before
  // 60.
  expect(days.sort((one, other) => one - other)).toEqual([60, 365]);
  expect(cookies.every(({ httpOnly }) => httpOnly)).toBe(true);

  await page.goto('/cookies');
  await expect(page.getByText('اگر ۶۰ روز از کتاوو استفاده نکنید')).toContainText('تا یک سال');
});
