/*
 * Checks the invite screen from both ends: the link that brings a friend in and pays for the first
 * study, and the card that is drawn in the browser and saved as a picture. The first test plays
 * two students in separate browser contexts and goes back and forth between them, reloading the
 * inviter's page to see what has changed. The second compares pictures by size and pixels.
 */
import { expect, type Page } from '@playwright/test';
import { controls } from './controls';
import { findAccessibilityFaults } from './accessibility';
import { test } from './own-server';
import { logElsewhere, newStudent, signUp } from './student';
import { noon, waitForBriefText } from './time';

const onPhone = { viewport: { width: 390, height: 844 } };
// Without these the test could not read the copied link back from the clipboard.
test.use({ ...onPhone, permissions: ['clipboard-read', 'clipboard-write'] });

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const figures = (page: Page) => page.locator('app-invite .figures');
const card = (page: Page) => page.getByAltText('پیش‌نمایش کارت دعوت');

/** What the card shows, which the page itself may draw later. */
const pictureOf = (page: Page) =>
  card(page).evaluate((image: HTMLImageElement) => {
    // A small copy is enough to tell two pictures apart. From the square card of 1080 pixels, 216
    // is exactly a fifth.
    const canvas = Object.assign(document.createElement('canvas'), { width: 216, height: 216 });
    canvas.getContext('2d')!.drawImage(image, 0, 0, 216, 216);
    return canvas.toDataURL();
  });

/** Fills in the form that a link has opened, and the code sent to the phone. */
async function register(page: Page, firstName: string) {
  const student = newStudent(firstName);
  await page.getByLabel('نام', { exact: true }).fill(firstName);
  await page.getByLabel('نام‌خانوادگی').fill(student.lastName);
  await page.getByLabel('شماره موبایل').fill(student.phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(student.password);
  await button(page, 'ایجاد حساب رایگان').click();
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
  // The code is read after the page has said that it was sent; before that there may be none.
  await page.getByLabel('کد تایید شش‌رقمی').fill(await controls(page).readCode(student.phone));
}

test('a friend comes through a link, both see it, and the first study pays once', async ({
  page,
  browser,
}) => {
  await controls(page).setClock(noon);
  await signUp(page);
  await page.goto('/invite');
  const copied = waitForBriefText(page, 'کپی شد');
  await button(page, 'کپی لینک').click();
  await copied;
  const link = await page.evaluate(() => navigator.clipboard.readText());

  // A context has its own cookies and storage, so the friend does not share the inviter's session.
  const friend = await (await browser.newContext(onPhone)).newPage();
  await friend.goto(link);
  await expect(friend).toHaveURL(/\/auth\/register/);
  const redemption = friend.waitForResponse(/\/referral\/redeem$/);
  await register(friend, 'امید');
  // The friend's own request supplies the header with which sessions are logged for them below.
  const { authorization = '' } = await (await redemption).request().allHeaders();
  await expect(friend).toHaveURL(/\/setup/);

  await page.reload();
  await expect(figures(page)).toContainText(/۱\s*دعوت‌شده\s*۰\s*فعال‌شده/);
  await expect(page.getByRole('listitem')).toContainText(/امید کریمی\s*در انتظار مطالعه/);

  await friend.goto('/invite');
  // The link ends in the six characters of the code. Registration has already redeemed it, so
  // entering it again, even in lower case, must be refused.
  await friend.getByLabel('کد دعوت داری؟').fill(link.slice(-6).toLowerCase());
  await button(friend, 'ثبت').click();
  await expect(friend.getByText('قبلاً یک کد دعوت ثبت کرده‌ای.')).toBeVisible();

  // The first round activates the friend and pays 50. The second logs another session, and the
  // figures must stay at ۵۰ and not become ۱۰۰.
  for (const ago of [5, 0]) {
    await logElsewhere(friend, { headers: { authorization } }, { minutes: 2, ago });
    await page.reload();
    await expect(figures(page)).toContainText(/۱\s*فعال‌شده\s*۵۰/);
    await expect(page.getByRole('listitem')).toContainText(/امید کریمی\s*فعال/);
    await expect(page.getByRole('link', { name: /پروفایل سارا.*، ۵۰ امتیاز/ })).toBeVisible();
  }
});

test('a card is drawn in every format, and leaves as a picture', async ({ page }) => {
  await signUp(page);
  await page.goto('/invite');
  for (const [name, height] of [
    ['استوری', 1920],
    ['پست', 1350],
    ['مربع', 1080],
  ] as const) {
    await button(page, name).click();
    // The height tells the formats apart and so waits for the new drawing; the width is 1080 in
    // all three.
    await expect(card(page)).toHaveJSProperty('naturalHeight', height);
    await expect(card(page)).toHaveJSProperty('naturalWidth', 1080);
  }
  const whole = await pictureOf(page);
  const address = await card(page).getAttribute('src');
  await page.getByLabel('کد QR').uncheck();
  await expect(card(page)).not.toHaveAttribute('src', address!);
  // The address changes before the picture has loaded. Until then its natural width is 0, and the
  // copy would come out blank.
  await expect(card(page)).toHaveJSProperty('naturalWidth', 1080);
  expect(await pictureOf(page)).not.toBe(whole);

  const download = page.waitForEvent('download');
  await button(page, 'دانلود').click();
  expect((await download).suggestedFilename()).toMatch(/^ketavo-invite-[A-Z0-9]{6}\.png$/);
  await expect(page.getByText('کارت ذخیره شد.')).toBeVisible();
  await button(page, 'اشتراک‌گذاری کارت').click();
  await expect(page.getByText('لینک دعوت به اشتراک گذاشته شد.')).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);
});
