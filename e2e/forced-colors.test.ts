import { expect, test } from '@playwright/test';
import sharp from 'sharp';
import { findAccessibilityFaults } from './accessibility';
import { logElsewhere, signUp } from './student';

test.use({ contextOptions: { forcedColors: 'active', reducedMotion: 'reduce' } });

test('in forced colours one sees what is switched on, and every screen can be used', async ({ page }) => {
  test.slow(); // all screens
  const student = await signUp(page);
  await logElsewhere(page, student, { minutes: 30, subjectName: 'ریاضی' });
  await page.goto('/settings?tab=privacy');
  const privacy = page.getByRole('switch', { name: 'پروفایل عمومی' });
  await expect(privacy).toBeEnabled();
  const coloursOf = async () => {
    const { channels } = await sharp(await privacy.screenshot()).stats();
    return channels.map(({ mean }) => Math.round(mean)).join();
  };
  await expect.poll(coloursOf).not.toBe('255,255,255');
  const [wasOn, before] = [await privacy.getAttribute('aria-checked'), await coloursOf()];
  await privacy.click();
  await expect(privacy).toHaveAttribute('aria-checked', wasOn === 'true' ? 'false' : 'true');
  await expect.poll(coloursOf).not.toBe(before);

  const screens = [
    'home',
    'study',
    'tavik',
    'analytics',
    'profile',
    'planning',
    'knowledge',
    'search',
    'calendar',
    'settings',
    'tools',
    'leaderboard',
    'rooms',
    'invite',
    'activity',
  ];
  const faults: Record<string, unknown> = {};
  for (const screen of screens) {
    await page.goto(`/${screen}`);
    await expect(page.getByRole('heading', { level: 1 }).first()).toBeFocused();
    const found = await findAccessibilityFaults(page);
    if (found.length) faults[screen] = found;
  }
  expect(faults).toEqual({});
});
