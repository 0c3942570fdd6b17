/*
 * Tests the settings page tab by tab: that choices are applied, saved, and reach the places they
 * are meant for. The same student is often watched through a second tab, which shares storage, or
 * a second browser context, which can know a setting only from the server. Changes are followed by
 * a wait for the save, since a reload or a look from elsewhere would otherwise race with it. News
 * is checked through the recorded notification frames as well as the list.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { controls } from './controls';
import { disturb, fail } from './disturb';
import { waitUntilConnected, recordNotificationFrames } from './notification-frames';
import { logElsewhere, signIn, signUp } from './student';

/**
 * Gathers the looks as plain values, so that two moments or two browsers can be compared with one
 * `toEqual`. The letter size is the computed one in pixels, while the colour is read from the
 * inline style of the root element.
 */
const looksOf = (page: Page) =>
  page.evaluate(() => {
    const { dataset, style } = document.documentElement;
    const { theme, mode, motion } = dataset;
    const letters = parseFloat(getComputedStyle(document.documentElement).fontSize);
    return { theme, mode, motion, letters, colour: style.getPropertyValue('--color-primary') };
  });

/** Turns a switch over, and waits until that is saved. */
async function flip(page: Page, name: string) {
  const toggle = page.getByRole('switch', { name, exact: true });
  // Reading an attribute does not wait for the server's value, so the switch has to be usable
  // first. Otherwise `before` could be a mere starting value.
  await expect(toggle).toBeEnabled();
  const before = await toggle.getAttribute('aria-checked');
  await toggle.click();
  await expect(toggle).toHaveAttribute('aria-checked', before === 'true' ? 'false' : 'true');
  await expect(toggle).toBeEnabled();
}

/** All that this browser has stored for the app, as text. */
const keptOn = (page: Page) =>
  page.evaluate(async () =>
    JSON.stringify([{ ...localStorage }, { ...sessionStorage }, await indexedDB.databases()]),
  );

test('what is set holds after a reload, and a refused change goes back', async ({ page }) => {
  await signUp(page);
  await page.goto('/settings');
  await page.getByRole('button', { name: /شبانه/ }).click();
  await expect(page.locator('app-settings-toast')).toHaveText('پوسته «شبانه» اعمال شد');
  await page.getByRole('radio', { name: 'تاریک' }).click();
  await page.getByRole('button', { name: 'حریم خصوصی' }).first().click();
  await expect(page).toHaveURL(/tab=privacy/);
  const open = page.getByRole('switch', { name: 'پروفایل عمومی' });
  await open.click();
  await expect(open).toHaveAttribute('aria-checked', 'false');
  // The switch can be used again once the change is saved; reloading earlier could cut the request
  // off.
  await expect(open).toBeEnabled();

  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('data-mode', 'dark');
  await expect(open).toHaveAttribute('aria-checked', 'false');

  // Set up only after the first switch was saved, so that just the change of the badges fails and
  // has to return to `true`.
  await page.route('**/identity/profile/privacy', route => route.abort());
  const badges = page.getByRole('switch', { name: 'نمایش نشان‌ها' });
  await badges.click();
  await expect(badges).toHaveAttribute('aria-checked', 'true');
});

test('nothing can be switched before the server has said how it is', async ({ page }) => {
  await signUp(page);
  // Has to be in place before the page asks for the settings. The function it returns ends the
  // disturbance, and is called before the button for another try is pressed.
  const mend = await disturb(page, '**/identity/settings', { meet: fail });
  await page.goto('/settings?tab=privacy');
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByRole('switch', { name: 'پروفایل عمومی' })).toBeDisabled();
  mend();
  await page.getByRole('button', { name: 'دوباره امتحان کن' }).click();
  await expect(page.getByRole('switch', { name: 'پروفایل عمومی' })).toBeEnabled();
});

test('looks and goal hold at once, after a reload, and on another device', async ({ page, browser }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' }); // or less motion would be chosen already
  const student = await signUp(page);
  await page.goto('/settings');
  const before = await looksOf(page);
  await page.getByRole('button', { name: /شبانه/ }).click();
  await page.getByRole('radio', { name: 'تاریک' }).click();
  await page.getByRole('slider', { name: 'اندازه متن' }).fill('115');
  await page.getByRole('switch', { name: 'کاهش انیمیشن' }).click();
  const chosen = await looksOf(page);
  expect(chosen).toMatchObject({ mode: 'dark', motion: 'reduced' });
  expect(chosen.theme).not.toBe(before.theme);
  // The slider counts in percent: letters of 16 px become 16 × 1.15 = 18.4 px. A precision of one
  // digit allows for a difference below 0.05 px.
  expect(chosen.letters).toBeCloseTo(before.letters * 1.15, 1);
  await page.getByRole('button', { name: 'مطالعه', exact: true }).first().click();
  await page.getByRole('button', { name: 'افزایش هدف روزانه' }).click();
  await expect(page.getByText('معادل ۳ ساعت و ۱۵ دقیقه در روز')).toBeVisible();
  await expect(page.getByRole('button', { name: 'افزایش هدف روزانه' })).toBeEnabled(); // it is saved

  await page.reload();
  await expect(page.getByText('معادل ۳ ساعت و ۱۵ دقیقه در روز')).toBeVisible();
  expect(await looksOf(page)).toEqual(chosen);

  const unsaved = () => page.evaluate(() => localStorage.getItem('ketavo_appearance_unsaved'));
  // The key disappears when the looks no longer wait to be saved. The other device must not sign
  // in before, or it could get the old ones.
  await expect.poll(unsaved).toBeNull();
  // A new context has storage of its own, so what it shows must have come from the server.
  const phone = await (await browser.newContext()).newPage();
  await signIn(phone, student);
  await phone.goto('/settings?tab=study');
  await expect.poll(() => looksOf(phone)).toEqual(chosen);
  await expect(phone.getByText('معادل ۳ ساعت و ۱۵ دقیقه در روز')).toBeVisible();
});

test('each privacy switch changes what another browser gets', async ({ page, browser }) => {
  const sara = await signUp(page);
  // Gives the student some study time, so that there is activity to show or hide.
  await logElsewhere(page, sara, { minutes: 30 });
  const me = await page.request.get('/api/v1/identity/me', { headers: sara.headers });
  const { data } = (await me.json()) as { data: { id: string } };
  const other = await (await browser.newContext()).newPage();
  await signUp(other, 'رضا');

  await page.goto('/settings?tab=privacy');
  await other.goto(`/users/${data.id}`);
  // The order matters. Each of the first four switches removes its own part. When all four are
  // off, the heading that there is nothing to show appears, and it is the visible part for the
  // fifth switch, which makes the profile private and replaces it by another heading. With the
  // public switch first, the other parts would be gone before their turn.
  const parts: [name: string, part: Locator][] = [
    ['نمایش نشان‌ها', other.getByRole('tab', { name: 'نشان‌ها' })],
    ['نمایش نقشه راه', other.getByRole('tab', { name: 'نقشه راه' })],
    ['نمایش فعالیت مطالعه', other.getByRole('tab', { name: 'فعالیت' })],
    ['نمایش آمار', other.locator('profile-stats-card')],
    ['پروفایل عمومی', other.getByRole('heading', { name: 'چیزی برای نمایش نیست' })],
  ];
  for (const [name, part] of parts) {
    await expect(part).toBeVisible();
    await flip(page, name);
    await other.reload();
    // The name shows that the reloaded page has its data. Without this wait a count of zero would
    // also fit a page that is still empty.
    await expect(other.getByRole('heading', { name: /سارا/ })).toBeVisible();
    await expect(part).toHaveCount(0);
  }
  await expect(other.getByRole('heading', { name: 'این پروفایل خصوصی است' })).toBeVisible();
});

test('a switch for news stops its kind, and no other', async ({ page }) => {
  const { phone } = await signUp(page);
  // Recording starts before the navigation, so that the connection is caught from its beginning.
  const heard = recordNotificationFrames(page);
  await page.goto('/settings?tab=notifications');
  await waitUntilConnected(heard);
  const kinds = {
    'یادآور رویدادهای تقویم': 'calendar.reminder',
    'یادآور مطالعه': 'study.reminder',
    'دنبال‌کننده‌های جدید': 'follow.new',
    'تغییر رتبه': 'leaderboard.rank',
    'اتاق مطالعه روزانه': 'room.daily-open',
  } as const;
  const arrived = (title: string) => heard.some(frame => frame.includes(title));
  for (const [name, type] of Object.entries(kinds)) {
    // The first message proves that this kind arrives at all; without it, silence after the switch
    // would prove nothing.
    await controls(page).notify(phone, { type, title: `before ${type}` });
    await expect.poll(() => arrived(`before ${type}`)).toBe(true);
    await flip(page, name);
    await controls(page).notify(phone, { type, title: `after ${type}` });
  }
  // This kind has no switch in the list above. It is sent last and serves as a mark: once it is
  // here, the earlier ones have had their time, and a missing `after` means something.
  await controls(page).notify(phone, { type: 'level.up', title: 'the last' });
  await expect.poll(() => arrived('the last')).toBe(true);
  expect(heard.filter(frame => frame.includes('after '))).toEqual([]);
  await page.reload();
  // Six unread: one `before` for each of the five kinds, and the last message. After the reload
  // the list comes from the server, so it also shows that stopped news was not stored for later.
  await page.getByRole('button', { name: /^اعلان‌ها — ۶ خوانده‌نشده/ }).click();
  const list = page.getByRole('dialog', { name: 'اعلان‌ها' }).getByRole('listitem');
  await expect(list).toHaveCount(6);
  await expect(list.filter({ hasText: 'after' })).toHaveCount(0);
});

for (const reached of [true, false]) {
  test(`clearing local data leaves nothing of the student, in no tab, ${reached ? 'online' : 'offline'}`, async ({
    page,
    context,
  }) => {
    const { phone, firstName } = await signUp(page);
    const other = await context.newPage();
    await other.goto('/activity');
    await other.getByRole('button', { name: 'شروع' }).first().click();
    // The timer was started in the other tab, yet this one sees it, as both share the same
    // storage. Of the databases only names and versions are gathered, not their contents.
    await expect.poll(() => keptOn(page)).toContain('activity-timer');
    await page.goto('/settings?tab=data');
    // The whole context is disturbed, so that neither tab reaches the server. It begins after the
    // settings page has opened, which needs the server itself.
    const restore = reached ? undefined : await disturb(context, '**/api/**');
    // A mark on the window does not outlive its document. Its absence later proves that the tab
    // really loaded anew and kept nothing in memory.
    for (const tab of [page, other]) await tab.evaluate(() => Object.assign(window, { isOld: true }));
    await page.getByRole('button', { name: 'پاک کن' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'پاک کن' }).click();
    for (const tab of [page, other]) {
      await tab.waitForFunction(() => !('isOld' in window));
      await expect(tab).toHaveURL('/auth/login');
      await expect(tab.getByLabel('شماره موبایل')).toBeVisible();
    }
    // A loop of its own, so that both tabs are done before the storage is read; a tab still at
    // work could write something back.
    for (const tab of [page, other]) {
      const kept = await keptOn(tab);
      // The quotes around the key match exactly this name, and not longer keys that begin with it.
      for (const trace of [phone, firstName, '"ketavo_user"', 'timer', 'voice-keys']) {
        expect(kept, trace).not.toContain(trace);
      }
    }
    if (restore) {
      // Offline, the server cannot be told of the sign-out, so a note of it stays behind. The
      // reload, still offline, must not bring the student back.
      expect(await keptOn(page)).toContain('ketavo_sign_out_owed');
      await page.reload();
      await expect(page.getByLabel('شماره موبایل')).toBeVisible();
      restore();
    }
    await page.goto('/home');
    await expect(page).toHaveURL(/\/(auth\/login|welcome)/);
    // The server's cookies may go only when the owed sign-out gets through, hence the poll. The
    // cookie `test` is not counted.
    await expect
      .poll(async () => (await context.cookies()).filter(({ name }) => name !== 'test'))
      .toEqual([]);
    await expect.poll(() => keptOn(page)).not.toContain('ketavo_sign_out_owed');
  });
}

test('a new password can be set from the account tab, which one comes back to', async ({ page }) => {
  const { phone } = await signUp(page);
  await page.goto('/settings?tab=account');
  await page.getByRole('link', { name: 'تغییر' }).click();
  await page.getByRole('button', { name: /کد/ }).first().click();
  await expect(page.getByText('فرستاده شد.')).toBeVisible();
  const code = await controls(page).readCode(phone);
  // Typed key by key, so that the characters follow the focus if the page moves it on; `fill`
  // would reach this one field only.
  await page.getByRole('textbox').first().pressSequentially(code);
  await page.getByLabel('رمز عبور جدید', { exact: false }).first().fill('another horse 2');
  await page.getByLabel('تکرار', { exact: false }).first().fill('another horse 2');
  await page.getByRole('button', { name: 'تغییر رمز عبور' }).click();
  await page.getByRole('button', { name: 'ورود به حساب' }).click();
  // The tab has to survive the whole detour through the code, the new password and the sign-in.
  await expect(page).toHaveURL(/settings\?tab=account/);
});

for (const tab of ['appearance', 'account', 'notifications', 'privacy', 'study', 'data', 'about']) {
  test(`the tab ${tab} can be used by everybody`, async ({ page }) => {
    await signUp(page);
    await page.goto(`/settings?tab=${tab}`);
    // The heading shows that the tab has been drawn; an empty page would have no faults to find.
    await expect(page.locator('.settings-main h2').first()).toBeVisible();
    expect(await findAccessibilityFaults(page, '.main-content')).toEqual([]);
  });
}
