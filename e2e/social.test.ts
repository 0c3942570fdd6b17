/*
 * Plays out how students find and follow each other, mostly with two browsers: `page` for the one
 * who acts and `phone` for the other. Accounts are made ready through the API, and the steps under
 * test go through the screen. Changes made in one browser must show in the other, partly without a
 * reload, so the notification connection has to stand before the other side answers.
 */
import { expect, type Page, test } from '@playwright/test';
import { randomInt } from 'node:crypto';
import { findAccessibilityFaults } from './accessibility';
import { waitUntilConnected, recordNotificationFrames } from './notification-frames';
import { signUp } from './student';

test.use({ viewport: { width: 390, height: 844 } });

const field = (page: Page) => page.getByRole('textbox', { name: 'جستجوی نام یا نام کاربری' });

/** A student that can be found by a name of their own. */
async function signUpAs(page: Page, firstName: string, isPublic: boolean) {
  // A random number below a billion keeps the names of different students and runs apart, as a
  // search should find just the one.
  const username = `u_${randomInt(1e9)}`;
  const { headers } = await signUp(page, firstName);
  const flags = { showActivity: true, showStats: true, showTimeline: true, showBadges: true };
  await page.request.post('/api/v1/identity/username', { headers, data: { username } });
  // With every part shown, `isPublic` alone decides what others see of the profile.
  await page.request.put('/api/v1/identity/profile/privacy', { headers, data: { ...flags, isPublic } });
  return username;
}

test('finds somebody, asks to follow, is let in and sees the profile, until they unfollow', async ({
  page,
  browser,
}) => {
  const phone = await browser.newPage({ viewport: { width: 390, height: 844 } });
  const reza = await signUpAs(phone, 'رضا', false);
  await phone.goto('/home');
  await signUpAs(page, 'سارا', true);

  // Recording begins before the navigation, so that the connection is seen when it opens.
  const heard = recordNotificationFrames(page);
  await page.goto('/search');
  await field(page).fill(`@${reza}`);
  await page.getByRole('link', { name: `رضا کریمی` }).click();
  await expect(page.getByRole('heading', { name: 'این پروفایل خصوصی است' })).toBeVisible();
  await expect(page.getByRole('tab')).toHaveCount(0);
  await page.getByRole('button', { name: 'دنبال کن', exact: true }).click();
  await expect(page.getByRole('button', { name: 'در انتظار تأیید' })).toBeVisible();
  // Going back must keep the search, and its result must already know of the request that was made
  // on the profile.
  await page.goBack();
  await expect(page.getByRole('button', { name: 'لغو درخواست دنبال کردن رضا کریمی' })).toBeVisible();
  await expect(field(page)).toHaveValue(`@${reza}`);
  await page.getByRole('link', { name: `رضا کریمی` }).click();
  await expect(page.getByRole('button', { name: 'در انتظار تأیید' })).toBeVisible();

  await phone.getByRole('button', { name: /^اعلان‌ها/ }).click();
  const news = phone.getByRole('dialog', { name: 'اعلان‌ها' });
  await news.getByText('سارا کریمی می‌خواهد دنبالت کند').click();
  // The approval reaches this page as a message. If it were given before the connection stands,
  // the page could miss it and the tabs would not appear by themselves.
  await waitUntilConnected(heard);
  await phone.getByRole('button', { name: 'تأیید درخواست سارا کریمی' }).click();
  await expect(phone.getByRole('button', { name: 'درخواست‌های دنبال کردن' })).toBeHidden();

  await expect(page.getByRole('tab')).toHaveCount(4); // by itself
  await page.getByRole('button', { name: /دنبال‌کننده/ }).click();
  await expect(page.getByRole('dialog').getByRole('button', { name: /سارا کریمی/ })).toBeVisible();
  await page.keyboard.press('Escape');
  // The dialog is closed first, so that the profile itself is examined.
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await page.getByRole('button', { name: 'دنبال می‌کنی' }).click();
  // Unfollowing a private profile takes the view away at once: the heading returns and the four
  // tabs go.
  await expect(page.getByRole('heading', { name: 'این پروفایل خصوصی است' })).toBeVisible();
  await expect(page.getByRole('tab')).toHaveCount(0);
  await phone.close();
});

test('a shared link shows visitors a name, and those who sign in the profile', async ({ page, browser }) => {
  const phone = await browser.newPage();
  const reza = await signUpAs(phone, 'رضا', true);
  // Nobody has signed in on `page` yet, so this is what a visitor sees.
  await page.goto(`/u/${reza}`);
  await expect(page).toHaveTitle('رضا کریمی | کتاوو');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  const profile = await page.getByRole('link', { name: /پروفایل کامل/ }).getAttribute('href');
  await page.goto('/u/nobody.here');
  await expect(page.getByRole('heading', { name: 'این پروفایل پیدا نشد' })).toBeVisible();

  await signUp(page);
  await page.goto(`/u/${reza}`);
  // The visitor's link carries its target in `returnUrl`; a value of `%2Fusers%2F5` would be read
  // as `/users/5`. Whoever has signed in must land there directly. The base merely makes a
  // relative link readable for `URL` and plays no part in the comparison.
  await expect(page).toHaveURL(new URL(profile!, 'http://x').searchParams.get('returnUrl')!);
  // The owner's own link leads to their own profile page instead.
  await phone.goto(`/u/${reza}`);
  await expect(phone).toHaveURL('/profile');
  await phone.close();
});

test('leads to the recent searches by the Tab key', async ({ page }) => {
  await signUp(page);
  await page.goto('/search');
  await field(page).fill('نیکی');
  await field(page).press('Enter');
  await expect(page).toHaveURL(/q=/);
  // Leaves the results, so that the recent searches can show; the focus must stay at the field,
  // from where the Tab presses are counted.
  await field(page).press('Escape');
  const recent = page.getByRole('button', { name: 'نیکی' });
  await expect(recent).toBeVisible();
  // over both filters and the button that clears the list
  for (let press = 0; press < 4; press++) await page.keyboard.press('Tab');
  await expect(recent).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(field(page)).toHaveValue('نیکی');
  await expect(recent).toBeHidden();
});

test('explores by grade, with the keyboard alone, and keeps the filter in the address', async ({
  page,
  browser,
}) => {
  const phone = await browser.newPage();
  // A second student makes sure that there is somebody to list besides the one who looks.
  await signUp(phone);
  await phone.close();
  await signUp(page);
  await page.goto('/search');
  await expect(page.getByRole('main').getByRole('listitem').first()).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  // Enter is pressed on the elements instead of clicking them, so a control that reacts to the
  // pointer alone would fail here.
  await page.getByRole('button', { name: 'همه مقاطع' }).press('Enter');
  // The name has to match exactly, as it could also be part of another grade's name. Nobody here
  // is in this grade, so the list must become empty.
  await page.getByRole('option', { name: 'اول', exact: true }).press('Enter');
  await expect(page.getByText('کسی با این فیلترها پیدا نشد')).toBeVisible();
  await expect(page).toHaveURL(/grade=/);
  // After a reload the address is what carries the filter, and the button to remove it must be
  // there again.
  await page.reload();
  await page.getByRole('main').getByRole('button', { name: 'حذف فیلترها' }).last().press('Enter');
  await expect(page.getByRole('main').getByRole('listitem').first()).toBeVisible();
  // A plain string is compared with the whole address, so no leftover `grade` may remain.
  await expect(page).toHaveURL('/search');
});
