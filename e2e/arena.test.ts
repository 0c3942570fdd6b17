/*
 * Plays a battle between two students through to its result, then searches the leaderboard, the
 * rooms and the battles for accessibility faults in several themes. The battle and the board use
 * study logged on the server, whose clock is set and moved through controls. The last test lays
 * made-up answers over the requests instead, so that many kinds of cards stand on the page at
 * once.
 */
import { expect, type Page } from '@playwright/test';
import type { Challenge, RoomRankEntry } from '#contract/arena';
import { findFaultsInThemes } from './accessibility';
import { controls } from './controls';
import { test } from './own-server';
import { logElsewhere, signUp, signUpElsewhere } from './student';
import { noon } from './time';

const DAY = 24 * 60 * 60_000;
const onPhone = { viewport: { width: 390, height: 844 } };
test.use(onPhone);
test.beforeEach(({ page }) => controls(page).setClock(noon));

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('two students fight a battle from the invitation to its end', async ({ page, browser }) => {
  await signUp(page, 'سارا');
  // A context of its own keeps cookies and storage apart, so both students stay signed in side by
  // side.
  const other = await (await browser.newContext(onPhone)).newPage();
  const reza = await signUp(other, 'هوشنگ');
  await other.goto('/leaderboard?tab=battles');
  await expect(other.getByText('هنوز نبردی ندارید')).toBeVisible();
  // Leaves the battles, so that opening the news further down has something to change.
  await other.getByRole('tab', { name: 'برترین‌ها' }).click();
  await page.goto('/leaderboard?tab=battles');
  await button(page, 'نبرد جدید').click();
  await page.getByLabel('جستجوی رقیب').fill('هوشنگ');
  await page.getByRole('option', { name: 'هوشنگ کریمی' }).click();
  await expect(page.getByLabel('جستجوی رقیب')).toHaveValue('هوشنگ کریمی');
  await page.getByRole('radio', { name: '۳ روز' }).click();
  await button(page, 'ارسال دعوت').click();
  await expect(page.locator('lb-invite-row')).toContainText('منتظر پاسخ هوشنگ');

  // The news leads to the battles, though that address is open already.
  await other.getByRole('button', { name: /^اعلان‌ها/ }).click();
  await other.getByRole('dialog', { name: 'اعلان‌ها' }).getByText('سارا').click();
  await expect(button(other, 'رد')).toHaveAccessibleDescription(/^سارا/); // there may be more than one
  await button(other, 'قبول').press('Enter');
  await expect(other.locator('lb-battle-card')).toContainText('در جریان');
  await expect(button(other, 'نبرد جدید')).toBeFocused(); // as the button that was pressed is gone

  await controls(page).moveClock(DAY / 24);
  await logElsewhere(other, reza, { minutes: 10 });
  await button(page, 'تازه کردن جدول').click();
  await expect(page.getByRole('img', { name: 'سهم سارا ۰ درصد' })).toBeVisible();
  // With the hour that went by above, 3 days and 3 hours have passed since the invitation was
  // accepted. That is beyond both the three days of the battle and the hour of waiting.
  await controls(page).moveClock(3 * DAY + DAY / 12); // the result waits an hour for timers that still run
  await other.goto('/leaderboard?tab=battles');
  await expect(other.locator('lb-done-card')).toContainText(/برنده شدید!\s*در برابر سارا کریمی/);
  await page.reload();
  await expect(page.locator('lb-done-card')).toContainText('این بار نشد');
});

const rooms: RoomRankEntry[] = ['کنکور ۱۴۰۶', 'صبح‌خیزها', 'زیست', 'شب‌بیدارها'].map((title, i) => ({
  roomId: `${i}`,
  rank: i + 1,
  title,
  memberCount: 24 - i,
  totalStudyMinutes: 900 - 210 * i,
}));
const battle = { challengerId: 'a', challengedId: 'b', challengerLastName: '', challengedLastName: 'کریمی' };
/**
 * One running battle, two invitations that differ in isMe, and two finished battles with different
 * winners. Without "as const" each status would widen to string and no longer fit Challenge.
 */
const fought: Challenge[] = [
  { status: 'active' as const, isMe: true, winnerId: null },
  { status: 'pending' as const, isMe: false, winnerId: null },
  { status: 'pending' as const, isMe: true, winnerId: null },
  { status: 'completed' as const, isMe: true, winnerId: 'a' },
  { status: 'completed' as const, isMe: true, winnerId: 'b' },
].map((each, i) => ({
  ...battle,
  ...each,
  id: `${i}`,
  challengerFirstName: 'سارا',
  challengedFirstName: 'رضا',
  challengerAvatarUrl: null,
  challengedAvatarUrl: null,
  durationDays: 7,
  endAt: null,
}));

test('the board and the invitation shut nobody out', async ({ page }) => {
  test.slow();
  // Gives 50, 40, 30 and 20 minutes. The student who signs in last has 5, so there are others
  // ahead and a row can tell the points to the next rank.
  for (const [i, name] of ['رضا', 'امید', 'نگار', 'مینا'].entries()) {
    await logElsewhere(page, await signUpElsewhere(page, name), { minutes: 50 - 10 * i });
  }
  await logElsewhere(page, await signUp(page), { minutes: 5 });
  await page.goto('/leaderboard');
  await expect(page.locator('lb-rank-row', { hasText: 'امتیاز تا رتبه' }).first()).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  await page.getByRole('tab', { name: 'برترین‌ها' }).press('End');
  await button(page, 'نبرد جدید').click();
  await page.getByLabel('جستجوی رقیب').fill('مینا');
  const found = page.getByRole('option', { name: 'مینا کریمی' }).first();
  await expect(found).toBeVisible();
  expect(await findFaultsInThemes(page, '[role=dialog]')).toEqual([]);
  await found.press('Enter');
  // The option that had the focus is gone with its list, so the focus must land on something that
  // is still there.
  await expect(button(page, 'حذف رقیب انتخاب‌شده')).toBeFocused();
  expect(await findFaultsInThemes(page, '[role=dialog]')).toEqual([]);
});

test('rooms and battles shut nobody out', async ({ page }) => {
  test.slow();
  const answer = (path: string, data: unknown) =>
    page.route(`**/api/v1/${path}`, route => route.fulfill({ json: { success: true, data } }));
  await signUp(page);
  await answer('leaderboard/rooms?*', rooms);
  await page.goto('/leaderboard');
  await page.getByRole('tab', { name: 'برترین‌ها' }).press('ArrowDown');
  const room = page.getByRole('link', { name: 'اتاق زیست' });
  // The third room has i = 2: rank 3, 24 - 2 = 22 members and 900 - 420 = 480 minutes, which is
  // 8:00 hours.
  await expect(room).toHaveAccessibleDescription('رتبه ۳، ۲۲ عضو، ۸:۰۰ ساعت');
  expect(await findFaultsInThemes(page)).toEqual([]);
  await page.getByRole('tab', { name: 'اتاق‌ها' }).press('ArrowDown');
  // The battles have no made-up answer yet, so the empty state is searched first; the address is
  // opened anew below to fetch the filled one.
  await expect(page.getByText('هنوز نبردی ندارید')).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  await answer('challenges/mine', fought);
  await answer('challenges/*/progress', { challengerXp: 130, challengedXp: 90 });
  await page.goto('/leaderboard?tab=battles');
  // 130 of 220 points are 59.09 percent, shown as 59.
  await expect(page.getByRole('img', { name: 'سهم سارا ۵۹ درصد' })).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
});
