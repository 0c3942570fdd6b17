/*
 * Looks at the app with the browser's forced colours switched on. The first test compares the mean
 * colours of screenshots, since a switch or a bar can be in the DOM and still be invisible, and
 * then scans three screens for accessibility faults. The second counts the requests for the
 * stylesheet with the edges, with forced colours and without.
 */
import { expect, type Locator, test } from '@playwright/test';
import sharp from 'sharp';
import { findAccessibilityFaults } from './accessibility';
import { logElsewhere, signUp } from './student';
import { noon } from './time';

test.use({ forcedColors: 'active' });

/** The mean of red, green and blue. */
async function coloursOf(place: Locator) {
  // Means are rounded, so a mark that shifts them by less than half a step is not noticed.
  const { channels } = await sharp(await place.screenshot()).stats();
  return channels.map(({ mean }) => Math.round(mean)).join();
}

const EMPTY = '255,255,255';

test('in forced colours one sees what is switched on and how much was studied, and words can be read', async ({
  page,
}) => {
  const student = await signUp(page);
  // In minutes before now: three hours after `noon` it is 180 + 1440 = 1620.
  const sinceYesterdayNoon = (Date.now() - noon.getTime()) / 60_000 + 24 * 60; // its week has begun before
  await logElsewhere(page, student, { minutes: 30, ago: sinceYesterdayNoon, subjectName: 'ریاضی' });
  await page.goto('/settings?tab=privacy');
  const privacy = page.getByRole('switch', { name: 'پروفایل عمومی' });
  await expect(privacy).toBeEnabled();
  await expect.poll(() => coloursOf(privacy)).not.toBe(EMPTY);
  // Read only once the switch is drawn, or the later comparison would start from an empty picture.
  // The state is read as well, so the test works whichever way the switch stands.
  const [wasOn, before] = [await privacy.getAttribute('aria-checked'), await coloursOf(privacy)];
  await privacy.click();
  await expect(privacy).toHaveAttribute('aria-checked', wasOn === 'true' ? 'false' : 'true');
  await expect.poll(() => coloursOf(privacy)).not.toBe(before);

  await page.goto('/analytics');
  const week = page.getByRole('list', { name: 'روند مطالعه هفتگی' }).getByRole('img', { name: /^30 دقیقه/ });
  await expect(async () => expect(await coloursOf(week)).not.toBe(EMPTY)).toPass();

  const faults: Record<string, unknown> = {};
  for (const screen of ['home', 'leaderboard', 'activity']) {
    await page.goto(`/${screen}`);
    // The focused heading tells that the screen has arrived; a scan before that could meet the
    // previous or a half-built one.
    await expect(page.getByRole('heading', { level: 1 }).first()).toBeFocused();
    const found = await findAccessibilityFaults(page);
    if (found.length) faults[screen] = found;
  }
  expect(faults).toEqual({});

  // The loop ended on the activity screen, which has this button.
  await page.getByRole('button', { name: 'انتخاب درس' }).click();
  await expect(page.getByRole('dialog')).toHaveCSS('outline-style', 'solid'); // or its edge could not be seen
});

test('edges are there from the start, and cost nothing where no colours are forced', async ({ page }) => {
  await page.route('**/background-services-*.js', () => {}); // what comes after the first screen never does
  let loads = 0;
  page.on('request', request => (loads += Number(request.url().endsWith('/forced-colors.css'))));
  await page.goto('/auth/login');
  const button = page.getByRole('main').getByRole('button').first();
  await expect(button).toHaveCSS('outline-style', 'solid');
  expect(loads).toBe(1);

  await page.emulateMedia({ forcedColors: 'none' });
  await page.reload();
  await expect(button).toHaveCSS('outline-style', 'none');
  // The count is not reset, so still 1 means that the reload asked for no such file.
  expect(loads).toBe(1);
});
