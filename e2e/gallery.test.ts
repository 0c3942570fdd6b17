/*
 * Drives the gallery page in a real browser to check how its sheets, dialogs, messages, text size
 * and themes behave. Dialogs are found by role and accessible name, and most steps end in a
 * retrying expectation, so the focus or visibility the next step relies on is already there. Where
 * timing matters, the tests hold it by an installed clock, held timers or a delayed reply, and
 * these are set up before the action they affect.
 */
import { expect, type Page } from '@playwright/test';
import { controls } from './controls';
import { findFaultsInThemes } from './accessibility';
import { openGallery, test } from './gallery';
import { signUp } from './student';
import { changeTheme } from './themes';
import { holdTimers } from './time';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

const themes = [
  ['ketavo', 'light'],
  ['ketavo', 'dark'],
  ['aurora-night', 'dark'],
  ['sand-dune', 'dark'],
  ['ember', 'light'],
] as const;

test('nothing in the gallery shuts anybody out', async ({ page }) => {
  // Triples the timeout: the five theme pairs are gone through for the page and again for each of
  // the two dialogs.
  test.slow();
  await openGallery(page);
  expect(await findFaultsInThemes(page, 'html', themes)).toEqual([]);

  for (const dialog of ['برگه', 'پرسش حذف']) {
    await button(page, dialog).click();
    // The scan starts once the focus has arrived inside, so it sees an open dialog. Escape then
    // clears the way to the next opener.
    await expect(page.getByRole('dialog').locator(':focus')).toHaveCount(1);
    expect(await findFaultsInThemes(page, '[role=dialog], dialog', themes)).toEqual([]);
    await page.keyboard.press('Escape');
  }
});

test('a sheet keeps the focus to itself and gives it back', async ({ page }) => {
  await openGallery(page);
  const opener = button(page, 'برگه');
  await opener.focus();
  await page.keyboard.press('Enter');
  const sheet = page.getByRole('dialog', { name: 'یادآور مطالعه' });
  await expect(sheet.getByRole('button', { name: 'بستن' })).toBeFocused();

  // Goes backwards first, from the close button that holds the focus, then eight times forwards.
  // At most one element matches :focus, so a count of 0 means the focus has left the sheet.
  for (const key of ['Shift+Tab', ...Array<string>(8).fill('Tab')]) {
    await page.keyboard.press(key);
    await expect(sheet.locator(':focus')).toHaveCount(1);
  }
  await sheet.getByRole('button', { name: 'برگه‌ای دیگر' }).click();
  // The second sheet lies over the first, which stays open. One Escape must therefore close one
  // sheet, taking the count from 2 to 1 and then to 0.
  await expect(page.getByRole('dialog').nth(1).getByRole('button', { name: 'بستن' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await expect(sheet.getByRole('button', { name: 'برگه‌ای دیگر' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(opener).toBeFocused();
});

test('a dialog stays while it works, and can be left by key, backdrop and button', async ({ page }) => {
  // Comes before the page is loaded, so that the app's timers run on the clock that is paused
  // further down.
  await page.clock.install();
  await openGallery(page);
  const opener = button(page, 'پرسش حذف');
  const dialog = page.getByRole('dialog', { name: 'این فعالیت حذف شود؟' });

  // Kept as functions so that each runs with the dialog open. The point 5, 5 is in the window's
  // corner, on the backdrop.
  const ways = [
    () => page.keyboard.press('Escape'),
    () => page.mouse.click(5, 5),
    () => dialog.getByRole('button', { name: 'انصراف' }).click(),
  ];
  for (const leave of ways) {
    await opener.click();
    await expect(dialog.getByRole('button', { name: 'انصراف' })).toBeFocused();
    // A click inside the dialog must not be taken for one on the backdrop.
    await dialog.getByRole('heading').click();
    await expect(dialog).toBeVisible();
    await leave();
    await expect(dialog).toHaveCount(0);
    await expect(opener).toBeFocused();
  }

  await opener.click();
  await expect(dialog.getByRole('button', { name: 'انصراف' })).toBeFocused();
  // The clock can only be moved forwards, hence a minute past the present. From here timers fire
  // by runFor alone, and its 100 ms show the busy state but not the end of the work.
  await page.clock.pauseAt(Date.now() + 60_000); // its work takes as long as this test
  await dialog.getByRole('button', { name: 'حذف شود' }).click();
  await page.clock.runFor(100);
  await expect(dialog.getByRole('button', { name: 'حذف شود' })).toHaveAttribute('aria-busy', 'true');
  // A browser may close a native dialog on a repeated Escape even if the first was cancelled, so a
  // single press would prove less.
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape');
  await page.mouse.click(5, 5);
  await page.clock.resume();
  await expect(dialog.getByRole('alert')).toHaveText('حذف انجام نشد. دوباره تلاش کنید.');
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
});

test('messages and legal texts show above a full-screen dialog and can be used there', async ({ page }) => {
  await holdTimers(page, 5200); // messages stay until they are closed
  await openGallery(page);
  await button(page, 'تمام‌صفحه').click();
  const stage = page.getByRole('dialog', { name: 'تمام‌صفحه' });
  await button(page, 'خبر').click();
  const toast = page.getByRole('status').filter({ hasText: 'ذخیره شد' });
  // Playwright clicks only what really receives the pointer, so a message lying beneath the
  // full-screen dialog would fail here.
  await toast.getByRole('button', { name: 'بستن' }).click();
  await expect(toast).toBeHidden();

  await button(page, 'قوانین').click();
  const terms = page.getByRole('dialog', { name: 'قوانین و مقررات' });
  await terms.getByRole('button', { name: 'بستن' }).click();
  await expect(terms).toBeHidden();
  await expect(stage).toBeVisible();
  await expect(button(page, 'قوانین')).toBeFocused();

  // What outlives the dialog goes on without it.
  await button(page, 'خبر').click();
  await page.keyboard.press('Escape');
  await expect(stage).toBeHidden();
  // The locator is looked up anew, so it now finds the second message.
  await toast.getByRole('button', { name: 'بستن' }).click();
  await expect(toast).toBeHidden();
});

test('the text size last dragged to is there after a reload, however slow the line', async ({ page }) => {
  await signUp(page);
  await page.goto('/gallery');
  const size = page.getByRole('slider');
  // Set before the delay is injected. Nine presses of 5 then lead from 85 to 130, and ten delayed
  // replies leave room for one save per press.
  await size.fill('85');
  await controls(page).injectFault('/identity/preferences', { method: 'PUT', delay: 1500, times: 10 });

  await size.focus();
  for (let percent = 90; percent <= 130; percent += 5) await page.keyboard.press('ArrowUp');
  await expect(page.getByText('اندازه متن: ۱۳۰٪')).toBeVisible();
  await page.reload();
  await expect(page.getByText('اندازه متن: ۱۳۰٪')).toBeVisible();
  const unsaved = () => page.evaluate(() => localStorage.getItem('ketavo_appearance_unsaved'));
  // Waits until nothing is marked as unsaved. Removing the local copy earlier could test a server
  // that has not yet heard of 130.
  await expect.poll(unsaved).toBe(null);
  await page.evaluate(() => localStorage.removeItem('ketavo_font_scale')); // only the server still knows
  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('style', /--font-scale: ?1\.3/);
});

test('the start page already wears the chosen theme', async ({ page }) => {
  await openGallery(page);
  await changeTheme(page, 'sakura', 'dark');
  // Blocked after the theme is chosen, which needs the running app. What the root shows after the
  // reload then owes nothing to script files.
  await page.route(/\.js$/, route => route.abort());
  await page.reload();
  const root = page.locator('html');
  await expect(root).toHaveAttribute('data-theme', 'sakura');
  await expect(root).toHaveAttribute('data-mode', 'dark');
  await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(11, 15, 23)');
});
