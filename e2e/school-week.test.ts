/*
 * Follows one student through a single long story: signing up, studying alone and in a room, a
 * voice call, a battle with a friend, and signing out. Each step builds on the ones before it, and
 * the study minutes add up to the totals in `figures`, so changing a duration means changing those
 * as well. Time is moved by the test, because the streak and the battle need days to pass. At the
 * end a second student signs up in the same browser, and the first one's name must be nowhere to
 * be found.
 */
import { expect, type Page } from '@playwright/test';
import { toLatinDigits } from '#contract/rules/digits';
import { callingBrowser } from './calling-browser';
import { controls } from './controls';
import { test } from './own-server';
import { newStudent, ownLink, signUp } from './student';
import { noon, passExactly, passMinutes, waitForBriefText, setTime } from './time';

/**
 * In minutes, the unit that passMinutes takes; `start` multiplies by 60,000 to reach milliseconds.
 * Were noon on a Wednesday, day 3, `start` would lie 6 - 3 = 3 days later; on a Saturday it is
 * noon itself.
 */
const DAY = 24 * 60;
/** The next Saturday, on which weeks begin: the arena counts by them. */
const start = new Date(noon.getTime() + (6 - noon.getUTCDay()) * DAY * 60_000);
test.use({
  ...(await callingBrowser()),
  viewport: { width: 390, height: 844 },
  permissions: ['microphone'],
  actionTimeout: 60_000,
});
test.setTimeout(600_000);

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** From the front door through the code in a text message into the app. */
async function enter(page: Page) {
  const student = newStudent('سارا');
  await page.goto('/');
  await page.getByRole('link', { name: 'ورود به نسخه‌ی وب' }).first().click();
  await page.getByRole('link', { name: 'ثبت‌نام کنید' }).click();
  await page.getByLabel('نام', { exact: true }).fill(student.firstName);
  await page.getByLabel('نام‌خانوادگی').fill(student.lastName);
  await page.getByLabel('شماره موبایل').fill(student.phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(student.password);
  await button(page, 'ایجاد حساب رایگان').click();
  // The code is read only after the page says that it was sent, as there may be none before that.
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
  await page.getByLabel('کد تایید شش‌رقمی').pressSequentially(await controls(page).readCode(student.phone));
  await expect(page).not.toHaveURL(/auth/);
  return student;
}

async function study(page: Page, minutes: number) {
  await page.goto('/activity?tab=live');
  // Start and stop are handed over as functions so that the given minutes lie exactly between
  // them. The totals checked later leave no room for a minute more.
  await passExactly(
    page,
    minutes,
    () => button(page, 'شروع').click(),
    () => button(page, 'پایان').click(),
  );
  // The message shows only briefly, so the wait for it begins before the click that brings it up.
  const saved = waitForBriefText(page, 'ذخیره شد!');
  await button(page, 'ثبت و ذخیره').click();
  await saved;
}

/** What each screen says of the same study, in plain digits. */
const figures = {
  '/home': ['40 دقیقه مطالعه امروز', '1 روز استریک', 'سطح 3 سطح شما', '145 امتیاز'],
  '/study': ['40 دقیقه امروز', '1 روز متوالی'],
  '/analytics': ['امروز: 40م', '1روز', '145 امتیاز', '145 دقیقه', 'سطح 3'],
  '/profile': ['2:25ساعت', 'سطح 3', '1 روز', '2 ساعت و 25 دقیقه'],
  '/leaderboard': ['# 1 سارا کریمی 145 امتیاز', '2:25 ساعت 1 روز متوالی سطح 3'],
  '/tavik?tab=report': ['2 ساعت و 25 دقیقه'],
};

/**
 * Digits become Latin and each run of white space a single space, so that an expected phrase can
 * span several elements and lines of the screen.
 */
const wordsOn = async (page: Page) =>
  toLatinDigits(await page.locator('body').innerText()).replace(/\s+/g, ' ');

test('a week in the life of a student', async ({ page, browser }) => {
  await page.addInitScript(() => localStorage.setItem('ketavo_prompt_last_shown', '9999999999999'));
  await setTime(page, start);
  await enter(page);
  await study(page, 50);

  await page.goto('/planning');
  await page.getByRole('button', { name: 'افزودن وظیفه' }).click();
  // The task and the note below carry the name سارا, so the search for it at the end also finds
  // one of them left behind.
  await page.getByLabel('عنوان وظیفه').fill('مرور فصل سوم سارا');
  await button(page, 'افزودن').click();
  await expect(page.getByRole('main').getByRole('listitem')).toContainText('مرور فصل سوم سارا');
  await page.goto('/knowledge');
  await button(page, 'یادداشت جدید').click();
  await page.getByLabel('عنوان یادداشت').fill('راز سارا');
  await button(page, 'ذخیره').click();
  await expect(page.locator('note-list li')).toHaveText(/راز سارا/);

  // With a friend: side by side in a room, in its call, and against each other.
  const friend = await (
    await browser.newContext({ viewport: { width: 390, height: 844 }, permissions: ['microphone'] })
  ).newPage();
  // The test's time has already moved by the first study session. The friend's page takes it over
  // before anything is opened, or the two would live at different hours.
  await friend.clock.install({ time: await controls(page).readClock() });
  await signUp(friend, 'امید');
  await page.goto('/rooms');
  await button(page, 'ساخت اتاق').click();
  await page.getByRole('dialog').getByLabel('نام اتاق').fill('شیمی آلی');
  await page.getByRole('switch', { name: 'گفتگوی صوتی' }).click();
  await page.getByRole('dialog').getByLabel('نام اتاق').press('Enter');
  await page.locator('room-card', { hasText: 'شیمی آلی' }).getByRole('button').click();
  await friend.goto('/rooms');
  await friend.locator('room-card', { hasText: 'شیمی آلی' }).getByRole('button').click();
  await expect(page.locator('participant-list')).toContainText('امید');
  const room = page.url();
  // Has to be called before the click that causes the request. It accepts successful replies only,
  // so a failed start or end lets the test time out here.
  const answered = (path: RegExp) => page.waitForResponse(reply => path.test(reply.url()) && reply.ok());
  await passExactly(
    page,
    25,
    async () => {
      // Awaited inside the step, so the server knows of the start before the 25 minutes pass, and
      // of the end before anything else happens.
      const begun = answered(/study\/sessions\/start$/);
      await button(page, 'شروع مطالعه در اتاق').click();
      await begun;
    },
    async () => {
      const ended = answered(/study\/sessions\/.*\/end$/);
      await button(page, 'خروج').click();
      await ended;
    },
  );

  // Both enter the call before either hangs up in the next loop, so they are in it at the same
  // time.
  for (const student of [page, friend]) {
    await student.goto(`${room}/voice`);
    await button(student, 'اجازه می‌دهم').click();
    await expect(button(student, 'قطع گفتگو و خروج')).toBeVisible({ timeout: 120_000 });
  }
  for (const student of [page, friend]) await button(student, 'قطع گفتگو و خروج').click();

  await page.goto('/leaderboard?tab=battles');
  await button(page, 'نبرد جدید').click();
  await page.getByLabel('جستجوی رقیب').fill('امید');
  await page.getByRole('option', { name: 'امید کریمی' }).click();
  await page.getByRole('radio', { name: '۳ روز' }).click();
  await button(page, 'ارسال دعوت').click();
  await expect(page.locator('lb-invite-row')).toContainText('منتظر پاسخ امید');
  await friend.goto('/leaderboard?tab=battles');
  await button(friend, 'قبول').click();
  await expect(friend.locator('lb-battle-card')).toContainText('در جریان');
  await study(page, 30);
  // Three days and two hours, 4,440 minutes, which carries the clock past the end of the three-day
  // battle. The 40 minutes that follow come too late for it: the win rests on the 30 before,
  // against a friend who has not studied.
  await passMinutes(page, 3 * DAY + 120);
  await study(page, 40);
  await page.goto('/leaderboard?tab=battles');
  await expect(page.locator('lb-done-card')).toContainText(/برنده شدید!/);

  // The sum behind the figures is 50 + 25 + 30 + 40 = 145 minutes, or 2:25 hours. Only the last 40
  // belong to today, and the days without study before them leave a streak of one.
  for (const [path, facts] of Object.entries(figures)) {
    await page.goto(path);
    if (path.startsWith('/tavik')) await page.getByRole('tab', { name: 'گزارش' }).click();
    // Screens fill in after they open, so each phrase is polled for; the path is passed along to
    // name the screen in a failure.
    for (const fact of facts) await expect.poll(() => wordsOn(page), path).toContain(fact);
  }

  // Another student on the same device meets nothing of the first.
  await page.goto('/settings?tab=about');
  await button(page, 'خروج از حساب').click();
  const signedOut = answered(/identity\/logout$/); // or a late answer would sign out the next one
  await button(page, 'خروج').click();
  await signedOut;
  await expect(page).toHaveURL(/auth|welcome/);
  await signUp(page, 'نیکی');
  await page.goto('/home');
  // Shows that the new student is really signed in before the search for the old one begins.
  await expect(ownLink(page, 'نیکی')).toBeVisible();
  for (const path of [
    '/home',
    '/activity',
    '/study',
    '/analytics',
    '/planning',
    '/calendar',
    '/knowledge',
    '/tools',
    '/tavik',
    '/profile',
    '/invite',
    '/settings?tab=account',
  ]) {
    // The absence of a name is checked once and not awaited, so the page must have finished
    // loading first; an empty screen would pass.
    await page.goto(path, { waitUntil: 'networkidle' });
    expect(await wordsOn(page), path).not.toContain('سارا');
  }
  // Looks beyond the screens at what is stored on the device. JSON.stringify leaves Persian
  // letters as they are, so the name would be found in a key or a value.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('سارا');
});
