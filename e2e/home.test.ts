/*
 * Follows a student's day on the home screen: studying, telling the mood, sharing progress and
 * handing the device to somebody else. A test signs a student up, may add study sessions from
 * outside the page, and then compares what the goal card, header and list say. The clock is set
 * before each test begins, since the day decides what counts as today. Messages, downloads and
 * workers are awaited from before the click that causes them, because they can be over by the time
 * the click returns.
 */
import { expect, type Page } from '@playwright/test';
import { controls } from './controls';
import { findAccessibilityFaults, findFaultsInThemes } from './accessibility';
import { test } from './own-server';
import { logElsewhere, ownLink, signUp, signUpElsewhere } from './student';
import { noon, passMinutes, waitForBriefText, setTime } from './time';

test.beforeEach(({ page }) => setTime(page, noon));

const today = (page: Page) => page.getByRole('region', { name: 'مطالعات امروز' });
/**
 * Indexed by how many days ago a session took place, so 0 is 'فیزیک' and 6 is 'هندسه'. Seven names
 * give a week without repeats.
 */
const subjects = ['فیزیک', 'زبان', 'ریاضی', 'عربی', 'شیمی', 'دینی', 'هندسه'];
const moodButton = (page: Page) => page.locator('app-mood-prompt').getByRole('button');

/** The figures of the goal card, the boxes and the header, as they are read out. */
async function expectFigures(page: Page, minutes: string, xp: string) {
  // Label and number stand in separate elements with no space between them, so the text reads on
  // without one. Callers pass Persian digits, as shown on screen.
  await expect(page.locator('app-study-summary-card')).toContainText(`مطالعه امروز${minutes} دقیقه`);
  await expect(page.getByLabel(`مطالعه امروز، ${minutes} دقیقه`)).toBeVisible();
  await expect(page.getByLabel(`امتیاز کل، ${xp} امتیاز`)).toBeVisible();
  // The comma and space before the number mark its start, so ۲۵ is not found inside ۱۲۵.
  await expect(ownLink(page)).toHaveAccessibleName(new RegExp(`، ${xp} امتیاز`));
}

test('after a pomodoro home, header and list agree at once, and another tab once it is looked at', async ({
  page,
  context,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await page.emulateMedia({ reducedMotion: 'no-preference' }); // figures count up
  await signUp(page);
  const other = await context.newPage();
  for (const tab of [page, other]) await tab.goto('/home');
  // Both tabs start from zero, which makes the later figures in the second tab a change and not a
  // first load.
  for (const tab of [page, other]) await expectFigures(tab, '۰', '۰');
  await expect(today(page)).toContainText('اولین جلسه‌ی امروز رو ثبت کن.');

  const startStudy = page.getByRole('navigation').getByRole('link', { name: 'شروع مطالعه' });
  await startStudy.click();
  await page.getByRole('button', { name: 'شروع', exact: true }).click();
  await page.getByRole('link', { name: 'خانه' }).click();
  await expect(page.getByRole('region', { name: 'زمان‌سنج' })).toBeVisible();
  // One minute more than the 25 that are credited below, so that the clock is surely past the end
  // of the pomodoro.
  await passMinutes(page, 26);
  await startStudy.click();
  await page.getByRole('button', { name: 'ثبت و ذخیره' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();

  await page.getByRole('link', { name: 'خانه' }).click();
  await expectFigures(page, '۲۵', '۲۵');
  // The test never reloads the second tab, so its new figures have to come from how the app
  // answers this event.
  await other.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expectFigures(other, '۲۵', '۲۵');
  for (const tab of [page, other]) {
    await expect(today(tab).getByRole('listitem')).toContainText('۲۵ دقیقه');
  }
});

test('the mood is told by keyboard, once a day, and the app speaks accordingly', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  await moodButton(page).press('Enter');
  const sheet = page.getByRole('dialog', { name: 'امروز حال شما چطور است؟' });
  const save = sheet.getByRole('button', { name: 'ثبت حال امروز' });
  // The first choice has the focus without being chosen, which is why saving is still disabled.
  await expect(sheet.getByRole('radio', { name: 'خیلی بد' })).toBeFocused();
  await expect(save).toBeDisabled();
  // In a right-to-left layout the left arrow goes forward, here from 'خیلی بد' to 'بد'. The latter
  // needs an exact name, being part of the former.
  await page.keyboard.press('ArrowLeft');
  await expect(sheet.getByRole('radio', { name: 'بد', exact: true })).toBeChecked();
  await page.keyboard.press('Escape');
  await expect(sheet).toBeHidden();
  await expect(moodButton(page)).toBeFocused();

  await page.keyboard.press('Enter');
  // The choice made before Escape is kept: the reopened sheet puts the focus on it and not on the
  // first radio button.
  await expect(sheet.getByRole('radio', { name: 'بد', exact: true })).toBeFocused();
  // A radio group is a single stop for Tab, so one press leads from the moods to the energy
  // levels.
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowRight');
  await expect(sheet.getByRole('radio', { name: 'انرژی ۲ از ۵' })).toBeChecked();
  await page.keyboard.press('Tab');
  await page.keyboard.type('خسته‌ام');
  // The zero-width non-joiner counts as a character: six letters and the joiner make ۷.
  await expect(sheet).toContainText('۷ / ۲۰۰');

  // Fails the first attempt. The sheet must stay open with a message, so that the second attempt
  // can send the same entries.
  await controls(page).injectFault('/mood', { method: 'POST', status: 500 });
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(sheet.getByRole('status')).not.toBeEmpty();
  const told = waitForBriefText(page, 'حالت ثبت شد');
  await save.press('Enter');
  await told;
  await expect(sheet).toBeHidden();
  await expect(moodButton(page)).toBeHidden();
  // Either wording will do, as both suit a tired student.
  await expect(today(page)).toContainText(/امروز هنوز خالیه\. با ۱۰ دقیقه|یه جلسه‌ی کوچیک کافیه/);

  await page.evaluate(() => localStorage.removeItem('ketavo_mood_logged_date')); // as on another device
  await page.reload();
  await expect(moodButton(page)).toBeHidden();
});

test('the mood button lies over nothing, wherever a small screen with large text is scrolled to', async ({
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 640 });
  // Runs before the page's own scripts, so the large text is there from the first layout on.
  await page.addInitScript(() => localStorage.setItem('ketavo_font_scale', '130'));
  const student = await signUp(page);
  for (const ago of [2, 1, 0]) await logElsewhere(page, student, { ago, subjectName: subjects[ago] });
  await page.goto('/home');
  await expect(today(page).getByRole('listitem')).toHaveCount(3);
  // The whole search runs inside the page in one call. Layout is read right after each scroll
  // step, without a round trip to the browser.
  const covered = await moodButton(page).evaluate(button => {
    const screen = button.closest('main')!;
    // What contains the button or lies within it overlaps it by nature and is left out.
    const others = [...screen.querySelectorAll('a, button, h2, h3, b, small, p')].filter(
      other => !other.contains(button) && !button.contains(other),
    );
    const found = new Set<string>();
    // The difference of the two heights is the furthest the screen scrolls, gone through in steps
    // of 20 pixels.
    for (let top = 0; top < screen.scrollHeight - screen.clientHeight; top += 20) {
      screen.scrollTop = top;
      const own = button.getBoundingClientRect();
      for (const other of others) {
        // This `top` belongs to the other element and hides the loop's scroll position, which has
        // been used by now.
        const { left, right, top, bottom } = other.getBoundingClientRect();
        // Two boxes are apart if one ends before the other begins in either direction. Touching is
        // allowed: a bottom of 600 against a top of 600 is no overlap.
        const isApart = left >= own.right || right <= own.left || top >= own.bottom || bottom <= own.top;
        if (!isApart) found.add(other.textContent);
      }
    }
    return [...found];
  });
  expect(covered).toEqual([]);
});

test('nothing of one student is left for the next', async ({ page }) => {
  const omid = await signUpElsewhere(page, 'امید');
  const sara = await signUp(page);
  await logElsewhere(page, sara, { minutes: 4 });
  await page.goto('/home');
  // A minute is worth a point, so 4 minutes show as ۴ in both places.
  await expectFigures(page, '۴', '۴');
  await moodButton(page).click();
  await page.getByRole('radio', { name: 'خیلی بد' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'ثبت حال امروز' }).click();
  await expect(moodButton(page)).toBeHidden();

  await page.getByRole('button', { name: 'خروج' }).click();
  // The test signs the second student in without reloading, so anything the app still held in
  // memory of the first would show.
  await page.getByLabel('شماره موبایل').fill(omid.phone);
  await page.getByLabel('رمز عبور', { exact: true }).fill(omid.password);
  await page.getByRole('button', { name: 'ورود به حساب' }).click();
  await expect(ownLink(page, 'امید')).toBeVisible();
  // The first student's mood was told today, and that must not hide the question from the second.
  await expect(moodButton(page)).toBeVisible();
  await expect(page.getByLabel('امتیاز کل، ۰ امتیاز')).toBeVisible();
  await expect(today(page)).toContainText('اولین جلسه‌ی امروز رو ثبت کن.');
});

test('the progress is saved as a picture, drawn apart from the page', async ({ page }) => {
  await signUp(page);
  await page.goto('/home');
  const drawnBy = page.waitForEvent('worker');
  await page.getByRole('button', { name: 'اشتراک‌گذاری کارت پیشرفت' }).click();
  const sheet = page.getByRole('dialog', { name: 'کارت پیشرفت' });
  await expect(sheet.getByRole('img', { name: 'کارت پیشرفت تو' })).toBeVisible({ timeout: 60_000 });
  // Resolves only if a worker was started since the click, which shows that the drawing was not
  // left to the page's own thread.
  await drawnBy;
  expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);

  await sheet.getByRole('tab', { name: 'مربع' }).click();
  // Choosing a format starts another drawing; saving waits until the panel no longer says it is
  // busy.
  await expect(sheet.getByRole('tabpanel', { name: 'مربع' })).toHaveAttribute('aria-busy', 'false');
  const download = page.waitForEvent('download');
  const told = waitForBriefText(page, 'عکس ذخیره شد');
  await sheet.getByRole('button', { name: 'ذخیره عکس' }).click();
  expect((await download).suggestedFilename()).toBe('ketavo-square.jpg');
  await told;
  await page.keyboard.press('Escape');
  await expect(sheet).toBeHidden();
});

test('home shuts nobody out', async ({ page }) => {
  test.slow();
  const student = await signUp(page);
  await page.goto('/home');
  await expect(today(page)).toContainText('اولین جلسه‌ی امروز رو ثبت کن.');
  expect(await findFaultsInThemes(page)).toEqual([]);

  // Seven sessions are more than the list shows: five have a place and the other two become '۲
  // مورد دیگر'. The scan thus covers the full list as well as the empty one above.
  for (const ago of [6, 5, 4, 3, 2, 1, 0]) {
    await logElsewhere(page, student, { ago, subjectName: subjects[ago] });
  }
  await page.reload();
  await expect(today(page).getByText('۲ مورد دیگر')).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  await moodButton(page).click();
  await page.getByRole('radio', { name: 'عالی' }).click();
  expect(await findFaultsInThemes(page, '[role=dialog]')).toEqual([]);
});
