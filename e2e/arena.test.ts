import { expect, type Page } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { controls } from './controls';
import { test } from './own-server';
import { logElsewhere, signUp } from './student';
import { noon } from './time';

const DAY = 24 * 60 * 60_000;
const onPhone = { viewport: { width: 390, height: 844 }, reducedMotion: 'reduce' as const };
test.use({ viewport: onPhone.viewport, contextOptions: { reducedMotion: 'reduce' } });
test.beforeEach(({ page }) => controls(page).setClock(noon));

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const battles = (page: Page) => page.getByRole('tab', { name: 'جنگ‌ها' });

test('two students fight a battle from the invitation to its end', async ({ page, browser }) => {
  await signUp(page, 'سارا');
  const other = await (await browser.newContext(onPhone)).newPage();
  const reza = await signUp(other, 'هوشنگ');
  await page.goto('/leaderboard?tab=battles');
  await button(page, 'نبرد جدید').click();
  await page.getByLabel('جستجوی رقیب').fill('هوشنگ');
  await button(page, 'هوشنگ کریمی').click();
  await page.getByRole('radio', { name: '۳ روز' }).click();
  await button(page, 'ارسال دعوت').click();
  await expect(page.locator('lb-invite-row')).toContainText('منتظر پاسخ هوشنگ');

  await other.goto('/leaderboard');
  await expect(battles(other)).toContainText('۱');
  await battles(other).click();
  await button(other, 'قبول').click();
  await expect(other.locator('lb-battle-card')).toContainText('در جریان');

  await controls(page).moveClock(DAY / 24);
  await logElsewhere(other, reza, { minutes: 10 });
  await button(page, 'تازه کردن جدول').click();
  await expect(page.getByRole('img', { name: 'سهم سارا ۰ درصد' })).toBeVisible();
  await controls(page).moveClock(3 * DAY);
  await other.goto('/leaderboard?tab=battles');
  await expect(other.locator('lb-done-card')).toContainText(/برنده شدید!\s*در برابر سارا کریمی/);
  await page.reload();
  await expect(page.locator('lb-done-card')).toContainText('این بار نشد');
});

for (const [theme, mode] of [
  ['ketavo', 'light'],
  ['ketavo', 'dark'],
  ['aurora-night', 'dark'],
] as const) {
  test(`the arena shuts nobody out: ${theme}, ${mode}`, async ({ page, browser }) => {
    await page.addInitScript(
      ([theme, mode]) => {
        localStorage.setItem('ketavo_theme', theme);
        localStorage.setItem('ketavo_theme_mode', mode);
      },
      [theme, mode] as const,
    );
    for (const [i, name] of ['رضا', 'امید', 'نگار', 'مینا'].entries()) {
      const other = await (await browser.newContext()).newPage();
      await logElsewhere(other, await signUp(other, name), { minutes: 50 - 10 * i });
      await other.context().close();
    }
    await logElsewhere(page, await signUp(page), { minutes: 5 });
    await page.goto('/leaderboard');
    await expect(page.locator('lb-rank-row', { hasText: 'امتیاز تا رتبه' }).first()).toBeVisible();
    expect(await findAccessibilityFaults(page)).toEqual([]);
    await page.getByRole('tab', { name: 'برترین‌ها' }).press('End');
    await expect(page.getByText('هنوز نبردی ندارید')).toBeVisible();
    expect(await findAccessibilityFaults(page)).toEqual([]);
    await button(page, 'نبرد جدید').click();
    await page.getByLabel('جستجوی رقیب').fill('مینا');
    await expect(button(page, 'مینا کریمی').first()).toBeVisible();
    expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);
  });
}
