/*
 * Drives the activity page as a student would, and checks both what is shown and what gets stored.
 * Each test calls openTimer first, then makes study with the stopwatch, the pomodoro or an entry
 * by hand. Minutes pass on the page's own clock, so long sessions take no real time. Where a state
 * in between matters, a request is held, faked or refused, and this is set up before the click
 * that sends it. Before storedActivities is read, the tests wait for a sign on the page that the
 * change has gone through.
 */
import { expect, type Page, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { controls } from './controls';
import { midnight, openTimer, storedActivities } from './study';
import { waitForBriefText } from './time';

const MINUTE = 60_000;
/**
 * 20:00, so a session of 40 minutes ends at 20:40, well before the day does.
 */
const EVENING = midnight - 4 * 60 * MINUTE;

const form = (page: Page) => page.getByRole('dialog', { name: 'ثبت جلسه' });
/**
 * Without exact, Playwright takes any part of a name: 'شروع' would also find 'افزایش ساعت شروع'.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Lets the stopwatch run for some minutes. */
async function studyFreely(page: Page, minutes: number) {
  await page.getByRole('tab', { name: 'تایمر زنده' }).click();
  await expect(page.getByText('آماده برای شروع')).toBeVisible(); // the tab before it has such a button, too
  await button(page, 'شروع').click();
  // Jumps ahead and fires each due timer once at most, as when a device wakes from sleep. A
  // stopwatch that counted its own ticks would fall short here.
  await page.clock.fastForward(minutes * MINUTE);
  await button(page, 'پایان').click();
}

/** Sets a time of the entry by hand. */
async function setTime(page: Page, end: 'شروع' | 'پایان', hour: string, minute: string) {
  await page.getByLabel(`ساعت ${end}`, { exact: true }).first().fill(hour);
  await page.getByLabel(`دقیقه ${end}`, { exact: true }).first().fill(minute);
}

test('the start button is whole and in sight on every phone', async ({ page }) => {
  await openTimer(page, EVENING);
  for (const tab of ['focus', 'live']) {
    await page.goto(`/activity?tab=${tab}`);
    const start = page.getByRole('tabpanel').getByRole('button', { name: 'شروع', exact: true });
    for (const size of ['390 664', '375 553', '360 640', '667 375']) {
      const [width = 0, height = 0] = size.split(' ').map(Number);
      await page.setViewportSize({ width, height });
      const isWhole = () =>
        start.evaluate(button => {
          const { left, top, width, height } = button.getBoundingClientRect();
          // Finds what is really on top at a point, so a button that is covered or cut off fails.
          // With a top of 520 and a height of 50 on a screen 553 high, the points lie at 522.5 and
          // 567.5; the second is off the screen, gives null, and contains(null) is false.
          const at = (share: number) => document.elementFromPoint(left + width / 4, top + height * share);
          return button.contains(at(0.05)) && button.contains(at(0.95));
        });
      await expect.poll(isWhole, `${tab}, ${size}`).toBe(true);
    }
  }
});

test('a session is logged with what the student tells of it', async ({ page }) => {
  await openTimer(page, EVENING, '/activity?tab=live');
  await studyFreely(page, 40);
  await expect(form(page)).toContainText('۴۰ دقیقه مطالعه');
  // The form has its own place in the browser's history: back hides it, forward shows it again,
  // and the 40 minutes must survive both.
  await page.goBack();
  await expect(form(page)).toBeHidden();
  await page.goForward();
  await expect(form(page)).toContainText('۴۰ دقیقه مطالعه');

  await form(page).getByRole('button', { name: 'بدون درس' }).click();
  // Every plain JavaScript object inherits a property of this name, so a lookup by subject name
  // that forgot this would find a subject that nobody added.
  await page.getByLabel('جستجوی درس').fill('constructor');
  await button(page, 'افزودن درس جدید "constructor"').click();
  await page.getByRole('radio', { name: 'تست‌زنی' }).click();
  await button(page, 'افزودن تست و یادداشت').click();
  await button(page, 'بله').click();
  // Persian digits are typed here and Latin ones for the total below; both are stored as numbers.
  // The total has not been filled in yet, so 24 is refused, and 30 then makes room for it.
  await page.getByLabel('تعداد درست').fill('۲۴');
  await button(page, 'ثبت و ذخیره').click();
  await expect(form(page).getByRole('alert')).toHaveText('تعداد درست نمی‌تواند از کل تست‌ها بیشتر باشد.');
  await page.getByLabel('کل تست‌ها').fill('30');
  await page.getByLabel('یادداشت').fill(' فصل سوم ');
  // Starts to watch before the click, since the text is shown briefly and could be gone by the
  // time a later check looks.
  const saved = waitForBriefText(page, 'ذخیره شد!');
  await button(page, 'ثبت و ذخیره').click();
  await saved;
  expect(await storedActivities(page)).toMatchObject([
    {
      subjectName: 'constructor',
      activityType: 'test',
      totalTests: 30,
      correctTests: 24,
      notes: 'فصل سوم',
      durationMinutes: 40,
      source: 1,
    },
  ]);
});

test('study waits while other study is in its way, and is saved once that is gone', async ({ page }) => {
  await openTimer(page, EVENING, '/activity?tab=live');
  await page.clock.setFixedTime(EVENING); // or it would have run on while the page was opened
  await button(page, 'شروع').click();
  // Moves the date alone; the page's timers keep running at their usual pace. The stopwatch now
  // covers 20:00 to 20:40, which the entry from 19:50 to 20:40 below overlaps.
  await page.clock.setFixedTime(EVENING + 40 * MINUTE);
  await page.getByRole('tab', { name: 'ثبت دستی' }).click();
  await setTime(page, 'شروع', '19', '50'); // with the timer's own times it would be taken for the same study
  await setTime(page, 'پایان', '20', '40');
  await button(page, 'ثبت فعالیت').click();
  await expect(page.getByText('۵۰ دقیقه · ساعت ۱۹:۵۰ · یادگیری')).toBeVisible();

  await page.getByRole('tab', { name: 'تایمر زنده' }).click();
  await button(page, 'پایان').click();
  await button(page, 'فقط زمان').click();
  await expect(form(page).getByRole('alert')).toContainText('این بازه با فعالیت دیگری هم‌پوشانی دارد.');
  await button(page, 'دیدن ثبت‌های آن روز').click();
  await expect(form(page)).toBeHidden();
  await expect(page.getByText('۴۰ دقیقه مطالعه منتظر ثبت است.')).toBeVisible();
  // Nobody presses save after this: once the entry in the way is gone, the waiting 40 minutes must
  // be stored by themselves.
  await button(page, 'حذف فعالیت').click();
  await button(page, 'حذف شود').click();
  await expect(page.getByText('منتظر ثبت است.')).toBeHidden();
  expect(await storedActivities(page)).toMatchObject([{ durationMinutes: 40, source: 1 }]);
});

test('a busy server is asked again when it said', async ({ page }) => {
  await openTimer(page, EVENING);
  await studyFreely(page, 5);
  const busy = { status: 429, headers: { 'Retry-After': '60' }, message: 'سرور شلوغ است.' };
  await controls(page).injectFault('/study/activities', busy);
  await button(page, 'ثبت و ذخیره').click();
  const said = form(page).getByRole('alert');
  // Any number of seconds will do, as the countdown may have moved on before it is read.
  await expect(said).toHaveText(/^سرور شلوغ است. [۰-۹]+ ثانیه دیگر دوباره امتحان کن.$/);
  for (const name of ['ثبت و ذخیره', 'فقط زمان']) await expect(button(page, name)).toBeDisabled();
  // Unlike fastForward, this fires every timer on the way, so the countdown goes through all its
  // 60 seconds.
  await page.clock.runFor(60_000);
  await expect(said).toBeHidden();
  const saved = waitForBriefText(page, 'ذخیره شد!');
  await button(page, 'ثبت و ذخیره').click();
  await saved;
});

test('what was studied can be chosen until it is being saved', async ({ page }) => {
  await openTimer(page, EVENING);
  await studyFreely(page, 5);
  // Settles when the page sends the activity, and hands over a function that lets the request go
  // on to the server. Until that is called the page stays in the middle of saving, which leaves
  // time to look at its controls.
  const arrived = new Promise<() => Promise<void>>(arrive =>
    page.route('**/study/activities', route => arrive(() => route.continue())),
  );
  await page.getByRole('radio', { name: 'مرور' }).click();
  await button(page, 'ثبت و ذخیره').click();
  const goOn = await arrived;
  await expect(page.getByRole('radio', { name: 'تست‌زنی' })).toBeDisabled();
  await expect(button(page, 'بدون درس')).toBeDisabled();
  // This waits until the request is on its way, not for its answer; the hidden form below tells
  // that the answer has come.
  await goOn();
  await expect(form(page)).toBeHidden();
  expect((await storedActivities(page)).map(({ activityType }) => activityType)).toEqual(['review']);
});

test('what is told of a session in one tab is saved from the other, too', async ({ page }) => {
  await openTimer(page, EVENING);
  await studyFreely(page, 5);
  const other = await page.context().newPage();
  await other.goto('/activity');
  // The whole block is repeated until it passes, so the clock gets another push in each round; the
  // short timeout keeps a round from using up the test's time.
  await expect(async () => {
    await page.clock.runFor(100); // on a busy machine the clock of a new tab may stand still
    await expect(form(other)).toBeVisible({ timeout: 1000 });
  }).toPass();

  await page.getByRole('radio', { name: 'مرور' }).click();
  await button(page, 'افزودن تست و یادداشت').click();
  await page.getByLabel('یادداشت').fill('فصل سوم');
  const note = other.getByLabel('یادداشت');
  await expect(async () => {
    await other.evaluate(() => document.dispatchEvent(new Event('visibilitychange'))); // all tabs are in sight here
    await expect(note).toHaveValue('فصل سوم', { timeout: 1000 });
  }).toPass();
  await button(other, 'ثبت و ذخیره').click();
  for (const tab of [page, other]) await expect(form(tab)).toBeHidden();
  // A list must match in length, too: the session was open in two tabs and may be stored just
  // once.
  expect(await storedActivities(page)).toMatchObject([{ activityType: 'review', notes: 'فصل سوم' }]);
});

test('a note can be written until it is being saved, and not into what would be dropped', async ({
  page,
}) => {
  await openTimer(page, EVENING);
  await button(page, 'ثبت دستی')
    .or(page.getByRole('tab', { name: 'ثبت دستی' }))
    .click();
  const arrived = new Promise<() => Promise<void>>(arrive =>
    page.route('**/study/activities', route => arrive(() => route.continue())),
  );
  const note = page.getByRole('textbox', { name: 'یادداشت' });
  await note.fill('فصل یک');
  await button(page, 'ثبت فعالیت').click();
  const goOn = await arrived;
  await expect(note).toBeDisabled();
  await goOn();
  // The field was locked during the save, when new text could have been lost; now the next entry
  // can be written.
  await expect(note).toBeEnabled();
  expect((await storedActivities(page)).map(({ notes }) => notes)).toEqual(['فصل یک']);
});

test('entries by hand keep to their day and their times, and go only when the server says so', async ({
  page,
}) => {
  await openTimer(page, midnight + 120 * MINUTE, '/activity?tab=manual');
  await setTime(page, 'شروع', '23', '00');
  // It is 02:00, and an end of 0:00 lies before the start of 23:00, so the entry began the day
  // before. The step button then moves the end to 01:00, which makes two hours. They are stored as
  // two entries of 60 minutes, cut at midnight, and today's sum shows one hour.
  await setTime(page, 'پایان', '۰', '۰');
  await page.getByLabel('ساعت پایان', { exact: true }).first().focus();
  await button(page, 'افزایش ساعت پایان').press('Enter'); // held by a slow click, it would go on stepping
  await expect(page.getByText('مدت: ۲ ساعت')).toBeVisible();
  await button(page, 'ثبت فعالیت').click();
  await expect(page.getByText('دستی (بدون امتیاز): ۱ ساعت')).toBeVisible();

  await button(page, 'دیروز').click();
  await expect(page.getByText('۱ ساعت · ساعت ۲۳:۰۰ · یادگیری')).toBeVisible();
  const before = await storedActivities(page);
  expect(before.map(({ durationMinutes }) => durationMinutes)).toEqual([60, 60]);
  await button(page, 'ویرایش فعالیت').click();
  await page.getByLabel('یادداشت').fill('با گروه');
  await button(page, 'ذخیره تغییرات').click();
  await expect(button(page, 'ثبت فعالیت').or(button(page, 'ثبت شد'))).toBeVisible();
  // Only the note of the entry being edited may change; its other half beyond midnight stays as it
  // was.
  expect(await storedActivities(page)).toEqual([{ ...before[0], notes: 'با گروه' }, before[1]]);

  // The status is 200 and the refusal stands in the body alone, so a page that looked just at the
  // status would drop the entry. After this one answer, requests reach the server again.
  await page.route('**/study/activities/*', route => route.fulfill({ json: { success: false } }), {
    times: 1,
  });
  await button(page, 'حذف فعالیت').click();
  await button(page, 'حذف شود').click();
  await expect(page.getByRole('alert')).toHaveText('حذف انجام نشد. دوباره تلاش کنید.');
  await button(page, 'حذف شود').click();
  await expect(page.getByText('برای این روز ثبت دستی‌ای ندارید.')).toBeVisible();
  expect(await storedActivities(page)).toEqual([before[1]]);
});

const expectNoFault = async (page: Page) => expect(await findAccessibilityFaults(page)).toEqual([]);

test('a pomodoro is set, run and ended by key, and read out', async ({ page }) => {
  await openTimer(page, EVENING);
  await button(page, 'تنظیمات پومودورو').press('Enter');
  await button(page, 'افزایش استراحت کوتاه').press('Enter');
  await expect(page.getByRole('group', { name: 'استراحت کوتاه' })).toContainText('۶');
  await expectNoFault(page);
  await button(page, 'نمایش تمام‌صفحه').press('Enter');
  const stage = page.getByRole('dialog', { name: 'نمایش تمام‌صفحه تایمر' });
  await expect(stage).toBeFocused();
  // The button changes its name from resume to pause when pressed. It has to keep the focus, or
  // the next key would go nowhere.
  await button(page, 'ادامه تایمر').press('Space');
  await expect(button(page, 'توقف تایمر')).toBeFocused();
  await expect(page.getByText('برای توقف یا ادامه، روی تایمر بزن')).toBeHidden();
  await page.clock.fastForward(9 * MINUTE);
  await expectNoFault(page);
  await button(page, 'مرحله بعدی').press('Enter');
  await expect(form(page)).toBeVisible();
  // Escape closes the full screen and not the form, which then takes over the focus.
  await page.keyboard.press('Escape');
  await expect(stage).toBeHidden();
  await expect(form(page)).toBeFocused();
});

test('a form that was there from the start leaves the focus to the screen, not to its frame', async ({
  page,
}) => {
  await openTimer(page, EVENING);
  await studyFreely(page, 9);
  // After a reload the form is there without any button having opened it, so on closing there is
  // no earlier element to give the focus back to.
  await page.reload();
  await button(page, 'ثبت نکن').click();
  await expect(form(page)).toBeHidden();
  await expect(page.getByRole('main').locator(':focus')).toHaveCount(1);
});

test('study is told of by key, after a session and by hand, and read out', async ({ page }) => {
  await openTimer(page, EVENING);
  await studyFreely(page, 9);
  await expect(form(page)).toBeFocused();
  await expectNoFault(page);
  // The form itself has the focus, so one Tab leads to its first control, the choice of subject.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  const subjects = page.getByRole('dialog', { name: 'انتخاب درس' });
  await expect(subjects.getByRole('button', { name: 'بستن' })).toBeFocused();
  await expectNoFault(page);
  await page.keyboard.press('Escape');
  await expect(form(page).getByRole('button', { name: 'بدون درس' })).toBeFocused();
  await button(page, 'ثبت نکن').press('Enter');
  await expect(form(page)).toBeHidden();

  // The arrow opens the tab as well as moving the focus: its fields are used next without an
  // Enter.
  await page.getByRole('tab', { name: 'تایمر زنده' }).press('ArrowRight');
  await expect(page.getByRole('tab', { name: 'ثبت دستی' })).toBeFocused();
  await page.getByLabel('ساعت شروع', { exact: true }).focus();
  await button(page, 'افزایش ساعت شروع').press('Enter');
  await expectNoFault(page);
});
