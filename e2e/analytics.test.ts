import { expect, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { disturb, fail } from './disturb';
import { logElsewhere, ownLink, signUp } from './student';
import { noon } from './time';

// Study is counted by days of Tehran, wherever the student is.
test.use({ timezoneId: 'America/Toronto' });

/** In minutes: no day's end comes in between, whenever this runs. */
const sinceNoon = (daysAgo: number) => (Date.now() - noon.getTime()) / 60_000 + daysAgo * 24 * 60;

test('shows the same study as home, by period', async ({ page }) => {
  const student = await signUp(page);
  await page.goto('/analytics');
  const start = page.getByRole('main').getByRole('link', { name: 'شروع مطالعه' });
  await expect(start).toBeVisible();
  await expect(page.getByText('ساعت مطالعه')).toHaveCount(0); // no cards of zeros

  await logElsewhere(page, student, { minutes: 50, ago: sinceNoon(2), subjectName: 'فیزیک' });
  await logElsewhere(page, student, { minutes: 40, ago: sinceNoon(60), subjectName: 'شیمی' });
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  // What a timer tells after two months counts as entered by hand.
  const hours = page.locator('section', { has: page.getByRole('heading', { name: 'ساعت مطالعه' }) });
  await expect(hours).toContainText('1.5h');
  await expect(start).toBeHidden();
  await expect(page.locator('app-level-card')).toContainText('۵۰');
  await expect(ownLink(page)).toHaveAccessibleName(/، ۵۰ امتیاز/);

  const subjects = page.locator('app-subject-card');
  await expect(subjects.getByRole('listitem')).toHaveText([/فیزیک.*50م.*55.6٪/, /شیمی.*40م.*44.4٪/]);
  await expect(page.locator('app-trend-card').getByRole('listitem')).toHaveCount(13);
  await page.getByRole('tab', { name: '۱ ماه' }).click();
  await expect(subjects.getByRole('listitem')).toHaveText([/فیزیک.*50م.*100٪/]);
  await expect(page.locator('app-trend-card').getByRole('listitem')).toHaveCount(5);
  expect(await findAccessibilityFaults(page)).toEqual([]);

  // Figures never stand under the name of another period.
  const mend = await disturb(page, /weekly-trend/, { meet: fail });
  await page.getByRole('tab', { name: 'امسال' }).click();
  await expect(page.getByRole('tab', { name: '۱ ماه' })).toHaveAttribute('aria-selected', 'true');
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('دریافت اطلاعات ممکن نشد');
  mend();
  await page.getByRole('button', { name: 'تلاش مجدد' }).click();
  await expect(hours).toContainText('1.5h');
});
