import { expect, type Page, test } from '@playwright/test';
import { controls } from './controls';
import { findFaults } from './faults';
import { logElsewhere, newStudent, ownLink, signUp } from './student';

const today = (page: Page) => page.getByRole('region', { name: 'مطالعات امروز' });
const subjects = ['فیزیک', 'زبان', 'ریاضی', 'عربی', 'شیمی', 'دینی', 'هندسه'];
const moodButton = (page: Page) => page.locator('app-mood-prompt').getByRole('button');

/** The figures of the goal card, the boxes and the header, as they are read out. */
async function expectFigures(page: Page, minutes: string, xp: string) {
  await expect(page.locator('app-study-summary-card')).toContainText(`مطالعه امروز${minutes} دقیقه`);
  await expect(page.getByLabel(`مطالعه امروز، ${minutes} دقیقه`)).toBeVisible();
  await expect(page.getByLabel(`امتیاز کل، ${xp} امتیاز`)).toBeVisible();
  await expect(ownLink(page)).toHaveAccessibleName(new RegExp(`، ${xp} امتیاز`));
}

test('home, header and list agree on what was studied elsewhere as soon as one looks at them', async ({
  page,
}) => {
  const student = await signUp(page);
  await expectFigures(page, '۰', '۰');
  await expect(today(page)).toContainText('اولین جلسه‌ی امروز رو ثبت کن.');

  await logElsewhere(page, student, { minutes: 2, subjectName: 'فیزیک' });
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expectFigures(page, '۲', '۲');
  await expect(today(page).getByRole('listitem')).toHaveText(/فیزیک.*۲ دقیقه/);
});

test('after a time without a server home shows what is true now, by itself', async ({ page }) => {
  const student = await signUp(page);
  await logElsewhere(page, student, { minutes: 3 });
  const figures = /\/api\/v1\/(study|gamification)\//;
  await page.route(figures, route => route.abort());
  await page.reload();
  await expectFigures(page, '۰', '۰');

  await page.context().setOffline(true);
  await page.unroute(figures);
  await page.context().setOffline(false);
  await expectFigures(page, '۳', '۳');
});

test('the mood is told by keyboard, once a day, and the app speaks accordingly', async ({ page }) => {
  await signUp(page);
  await moodButton(page).press('Enter');
  const sheet = page.getByRole('dialog', { name: 'امروز حال شما چطور است؟' });
  const save = sheet.getByRole('button', { name: 'ثبت حال امروز' });
  await expect(sheet.getByRole('radio', { name: 'خیلی بد' })).toBeFocused();
  await expect(save).toBeDisabled();
  await page.keyboard.press('ArrowLeft');
  await expect(sheet.getByRole('radio', { name: 'بد', exact: true })).toBeChecked();
  await page.keyboard.press('Escape');
  await expect(sheet).toBeHidden();
  await expect(moodButton(page)).toBeFocused();

  await page.keyboard.press('Enter');
  await expect(sheet.getByRole('radio', { name: 'بد', exact: true })).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowRight');
  await expect(sheet.getByRole('radio', { name: 'انرژی ۲ از ۵' })).toBeChecked();
  await page.keyboard.press('Tab');
  await page.keyboard.type('خسته‌ام');
  await expect(sheet).toContainText('۷ / ۲۰۰');

  await controls(page).disturb('/mood', { method: 'POST', status: 500 });
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(sheet.getByRole('status')).not.toBeEmpty();
  await save.press('Enter');
  await expect(page.getByText('حالت ثبت شد')).toBeVisible();
  await expect(sheet).toBeHidden();
  await expect(moodButton(page)).toBeHidden();
  await expect(today(page)).toContainText(/امروز هنوز خالیه\. با ۱۰ دقیقه|یه جلسه‌ی کوچیک کافیه/);

  await page.evaluate(() => localStorage.removeItem('ketavo_mood_logged_date')); // as on another device
  await page.reload();
  await expect(moodButton(page)).toBeHidden();
});

test('nothing of one student is left for the next', async ({ page }) => {
  const omid = newStudent('امید');
  await page.request.post('/api/v1/identity/register', { data: omid });
  await page.request.post('/api/v1/identity/otp/send', { data: omid });
  const code = await controls(page).readCode(omid.phone);
  await page.request.post('/api/v1/identity/otp/verify', { data: { ...omid, code } });

  const sara = await signUp(page);
  await logElsewhere(page, sara, { minutes: 4 });
  await page.reload();
  await expectFigures(page, '۴', '۴');
  await moodButton(page).click();
  await page.getByRole('radio', { name: 'خیلی بد' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'ثبت حال امروز' }).click();
  await expect(moodButton(page)).toBeHidden();

  await page.getByRole('button', { name: 'خروج' }).click();
  await page.getByLabel('شماره موبایل').fill(omid.phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(omid.password);
  await page.getByRole('button', { name: 'ورود به حساب' }).click();
  await expect(ownLink(page, 'امید')).toBeVisible();
  await expect(moodButton(page)).toBeVisible();
  await expect(page.getByLabel('امتیاز کل، ۰ امتیاز')).toBeVisible();
  await expect(today(page)).toContainText('اولین جلسه‌ی امروز رو ثبت کن.');
});

for (const [theme, mode] of [
  ['ketavo', 'light'],
  ['ketavo', 'dark'],
  ['aurora-night', 'dark'],
] as const) {
  test(`home shuts nobody out: ${theme}, ${mode}`, async ({ page }) => {
    await page.addInitScript(
      ([theme, mode]) => {
        localStorage.setItem('ketavo_theme', theme);
        localStorage.setItem('ketavo_theme_mode', mode);
      },
      [theme, mode] as const,
    );
    await page.emulateMedia({ reducedMotion: 'reduce' });
    const student = await signUp(page);
    await expect(today(page)).toContainText('اولین جلسه‌ی امروز رو ثبت کن.');
    expect(await findFaults(page)).toEqual([]);

    for (const ago of [6, 5, 4, 3, 2, 1, 0]) {
      await logElsewhere(page, student, { ago, subjectName: subjects[ago] });
    }
    await page.reload();
    await expect(today(page).getByText('۲ مورد دیگر')).toBeVisible();
    expect(await findFaults(page)).toEqual([]);
    await moodButton(page).click();
    await page.getByRole('radio', { name: 'عالی' }).click();
    expect(await findFaults(page, '[role=dialog]')).toEqual([]);
  });
}
