/*
 * Switches maintenance on and off through `controls` and checks who is led to its screen and who
 * may go on reading. The state lies in the server and outlives a page, so a test has to switch it
 * off before it ends.
 */
import { expect } from '@playwright/test';
import { controls } from './controls';
import { test } from './own-server';
import { ownLink, signUp } from './student';

test('maintenance leads everyone to its screen, and back when it is over', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  await expect(ownLink(page)).toBeVisible();
  const { maintenance } = controls(page);

  await maintenance(true, 'تا ساعت ده برمی‌گردیم.');
  await page.goto('/home');
  await expect(page).toHaveURL('/maintenance');
  await expect(page.getByText('تا ساعت ده برمی‌گردیم.')).toBeVisible();

  await page.getByRole('button', { name: 'بررسی دوباره' }).click();
  await expect(page.getByText('هنوز در دسترس نیست.')).toBeVisible();
  // Switching it off does not move the page by itself here: the same button is pressed again, and
  // this time it leads home.
  await maintenance(false);
  await page.getByRole('button', { name: 'بررسی دوباره' }).click();
  await expect(page).toHaveURL('/home');
});

test('visitors can read the public pages meanwhile, with the message above', async ({ page }) => {
  const { maintenance } = controls(page);
  await maintenance(true, 'تا ساعت ده برمی‌گردیم.');
  for (const path of ['/', '/schools', '/u/sara']) {
    await page.goto(path);
    await expect(page.getByRole('status').filter({ hasText: 'تا ساعت ده' })).toBeVisible();
    // Comes after the message is visible, so a page that had led elsewhere by then is noticed.
    await expect(page).toHaveURL(path);
  }
  await page.goto('/auth/login');
  await expect(page).toHaveURL('/maintenance');
  await maintenance(false); // the next test has the same server
});
