/*
 * Drives the calendar as a student would: saving, refusing and deleting events, showing logged
 * study in each view, moving by keyboard, living through a failed load, and fitting a phone held
 * sideways. Each test signs up its own student, so no events are shared between them. Most of them
 * set the page's clock before the calendar is opened, because the dates and hours they expect are
 * counted from that moment. Study and bulk events are sent straight to the server, while the rest
 * goes through the editor.
 */
import { expect, test } from '@playwright/test';
import type { CalendarEventRequest } from '#contract/calendar';
import { HOUR_MS } from '#contract/rules/tehran-day';
import { findAccessibilityFaults } from './accessibility';
import { disturb, fail } from './disturb';
import { logElsewhere, signUp } from './student';
import { noon } from './time';

test('keeps an event from its first minute to its end', async ({ page }) => {
  await page.clock.install({ time: noon }); // it stays the same day
  await signUp(page);
  await page.goto('/calendar');
  // Matches by a part of the name, so the same locator finds the dialog both for a new event and
  // for a saved one.
  const editor = page.getByRole('dialog', { name: /رویداد/ });
  const item = page.locator('app-hours-view').getByRole('button', { name: /^کلاس شیمی/ });

  // An hour of the grid opens the editor at that hour; the last one ends at midnight.
  await page.getByRole('button', { name: 'رویداد جدید، ساعت ۲۳:۰۰' }).click();
  await expect(editor.getByRole('button', { name: '۲۳:۰۰' })).toBeVisible();
  // The hour is already filled in, so the missing title is what keeps the button disabled.
  await expect(editor.getByRole('button', { name: 'ثبت رویداد' })).toBeDisabled();
  await editor.getByLabel('عنوان').fill('کلاس شیمی');
  expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);
  await editor.getByRole('button', { name: 'ثبت رویداد' }).click();
  await expect(editor).toBeHidden();
  await expect(item).toContainText('23:00 - 00:00');

  // A refusal stands in the editor, which keeps what was typed.
  await item.click();
  // The end moves from midnight to 21:30 while the start stays at 23:00, so the end now comes
  // before the start and the save is refused.
  await editor.getByRole('button', { name: '۰۰:۰۰' }).click();
  const clock = page.getByRole('dialog', { name: 'پایان' });
  await clock.getByRole('button', { name: '۲۱' }).click();
  await clock.getByRole('button', { name: '۳۰' }).click();
  await editor.getByRole('button', { name: 'ذخیره تغییرات' }).click();
  await expect(editor.getByRole('alert')).toContainText('پایان باید بعد از شروع باشد.');

  await editor.getByRole('button', { name: '۲۳:۰۰' }).click();
  await page.getByRole('dialog', { name: 'شروع' }).getByRole('button', { name: '۲۰' }).click();
  await page.keyboard.press('Escape'); // leaves the time as it was
  await expect(editor.getByRole('button', { name: '۲۳:۰۰' })).toBeVisible();
  // The refused times are still 23:00 to 21:30. Once the event lasts all day they no longer stand
  // in the way, and the same save goes through.
  await editor.getByRole('switch', { name: 'تمام‌روز' }).click();
  await editor.getByRole('button', { name: 'ذخیره تغییرات' }).click();
  await expect(editor).toBeHidden();
  await expect(page.locator('.all-day')).toContainText('کلاس شیمی');

  // Drops what the page holds in memory, so the event has to be loaded again before it is deleted.
  await page.reload();
  await page.locator('.all-day').getByRole('button', { name: 'کلاس شیمی' }).click();
  await editor.getByRole('button', { name: 'حذف' }).click();
  // It was the only event of the day, so the whole strip goes away with it.
  await expect(page.locator('.all-day')).toBeHidden();
});

test('shows study among the events in every view, and leads to where it was logged', async ({ page }) => {
  const student = await signUp(page);
  await page.clock.setFixedTime(new Date('2026-01-07T09:00:00Z')); // Wednesday, 17 Dey 1404
  await page.goto('/calendar');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('چهارشنبه، 17 دی 1404');
  expect(await findAccessibilityFaults(page)).toEqual([]);

  // `Date.now()` is the real clock of the test process, not the fixed one of the page. Counting
  // back from it puts the end of the study at 2026-01-06T08:00Z on whatever day the test runs.
  // That is 11:30 in Tehran, so 30 minutes show as 11:00 - 11:30.
  const ago = (Date.now() - Date.parse('2026-01-06T08:00:00Z')) / 60_000;
  await logElsewhere(page, student, { minutes: 30, ago, subjectName: 'فیزیک' });
  await page.getByRole('tab', { name: 'هفته' }).click();
  // The week runs from Saturday to Friday, so Wednesday the 17th lies in 13 to 19.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('13 - 19 دی 1404');
  await expect(page.getByRole('button', { name: 'فیزیک' })).toContainText('11:00 - 11:30');
  await page.getByRole('tab', { name: 'سال' }).click();
  // Without `exact` this short name would also match longer names that contain it.
  await page.getByRole('button', { name: 'دی', exact: true }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('دی 1404');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.getByRole('button', { name: 'سه‌شنبه، ۱۶ دی ۱۴۰۴' }).click();
  await page.getByRole('button', { name: /^فیزیک/ }).click();
  await expect(page).toHaveURL(/\/activity$/);
});

test('the days of a month are one stop of the Tab key, with arrow keys between them', async ({ page }) => {
  await signUp(page);
  await page.clock.setFixedTime(new Date('2026-01-07T09:00:00Z')); // Wednesday, 17 Dey 1404
  await page.goto('/calendar');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  /** What is said of the focused button: its date, if it has one. */
  const focused = () =>
    page.locator(':focus').evaluate(button => {
      // The date in the description wins over the label, and the visible text is the last resort.
      // This lets one list of steps name both days and plain buttons.
      const [date, name] = ['aria-description', 'aria-label'].map(each => button.getAttribute(each));
      return date ?? name ?? button.textContent.trim();
    });
  // Presses one key at a time and waits for the focus to arrive before the next, since a key
  // pressed too early would start from the old place.
  const follow = async (steps: [key: string, found: string][]) => {
    for (const [key, found] of steps) {
      await page.keyboard.press(key);
      await expect.poll(focused).toBe(found);
    }
  };

  await page.getByRole('button', { name: 'رویداد جدید', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: '1404 دی 17' }).press('Enter');
  await expect(button('۱۷')).toBeFocused();
  // The page reads from right to left, so ArrowLeft is the next day. ArrowDown adds a week: from
  // 25 Dey it passes the month's 30 days and lands on 2 Bahman. After PageUp, Tab leaves the days
  // at once and Shift+Tab returns to the same one. Enter on the next-month button keeps the focus
  // there, and the following Tab enters the new month at its first day.
  await follow([
    ['ArrowLeft', 'پنج‌شنبه، ۱۸ دی ۱۴۰۴'],
    ['ArrowDown', 'پنج‌شنبه، ۲۵ دی ۱۴۰۴'],
    ['ArrowDown', 'پنج‌شنبه، ۲ بهمن ۱۴۰۴'],
    ['Home', 'چهارشنبه، ۱ بهمن ۱۴۰۴'],
    ['PageUp', 'دوشنبه، ۱ دی ۱۴۰۴'],
    ['Tab', 'امروز'],
    ['Shift+Tab', 'دوشنبه، ۱ دی ۱۴۰۴'],
    ['Shift+Tab', 'ماه بعد'],
    ['Enter', 'ماه بعد'],
    ['Tab', 'چهارشنبه، ۱ بهمن ۱۴۰۴'],
  ]);
  expect(await findAccessibilityFaults(page, 'app-jalali-calendar')).toEqual([]);
  await button('بهمن').press('Enter');
  // Choosing a month puts the focus back among the days, on the first of that month, so Enter can
  // pick it directly.
  await button('اسفند').press('Enter');
  await expect.poll(focused).toBe('جمعه، ۱ اسفند ۱۴۰۴');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: '1404 اسفند 1' }).press('Escape');

  await page.getByRole('tab', { name: 'ماه' }).press('Enter');
  // Here the first day reached is the fixed today. End stops at Friday, the last day of that week,
  // and PageDown keeps the day number, from 19 Dey to 19 Bahman, taking the heading along.
  await follow([
    ['Tab', 'چهارشنبه، ۱۷ دی ۱۴۰۴'],
    ['End', 'جمعه، ۱۹ دی ۱۴۰۴'],
    ['PageDown', 'یکشنبه، ۱۹ بهمن ۱۴۰۴'],
  ]);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('بهمن 1404');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('یکشنبه، 19 بهمن 1404');
});

test('a failed load says so, leaves what is there, and shows what is saved meanwhile', async ({ page }) => {
  await signUp(page);
  await page.goto('/calendar');
  await page.getByRole('tab', { name: 'ماه' }).click();
  // The question mark limits the failure to requests with a query, which is how events are loaded.
  // A post to the bare path does not match.
  const mend = await disturb(page, /calendar\/events\?/, { meet: fail });
  await page.getByRole('button', { name: 'بعدی' }).click();
  const trouble = page.getByRole('alert').filter({ hasText: 'دوباره امتحان کن' });
  await expect(trouble).toBeVisible();
  await page.getByRole('button', { name: 'رویداد جدید' }).first().click();
  const editor = page.getByRole('dialog', { name: /رویداد/ });
  await editor.getByLabel('عنوان').fill('آزمون');
  await editor.getByRole('button', { name: 'ثبت رویداد' }).click();
  // The line is still broken here, so the new event has to show without a successful load.
  await expect(page.getByRole('button', { name: /آزمون/ })).toBeVisible();
  // Must come before the button in the alert is pressed, or the second try would fail as well.
  mend();
  await trouble.getByRole('button').click();
  await expect(trouble).toBeHidden();
});

test('a phone held sideways shows this moment, and then what was saved', async ({ page }) => {
  await page.setViewportSize({ width: 844, height: 390 });
  await page.clock.setFixedTime(noon);
  const { headers } = await signUp(page);
  const data: CalendarEventRequest = {
    title: 'تعطیلات نوروز تا پایان هفته',
    startAt: noon,
    endAt: new Date(noon.getTime() + HOUR_MS),
    isAllDay: true,
    reminderMinutes: 0,
    color: '#22C55E',
  };
  // Twenty all-day events pile up above the hours, which on a screen 390 pixels high could push
  // the current hour out of sight.
  for (let count = 0; count < 20; count++) {
    const reply = await page.request.post('/api/v1/calendar/events', { headers, data });
    expect(reply.ok()).toBe(true);
  }
  await page.goto('/calendar');
  const hour = (text: string) => page.getByRole('button', { name: `رویداد جدید، ساعت ${text}` });
  const editor = page.getByRole('dialog', { name: 'رویداد جدید' });
  await expect(page.locator('.all-day').getByRole('button')).toHaveCount(20);
  await expect(hour('۱۲:۰۰')).toBeInViewport();
  await hour('۱۲:۰۰').click(); // nothing lies over it
  await editor.getByRole('button', { name: 'انصراف' }).click();

  // The buttons of the hours begin with the same words, so only an exact name singles out this
  // one.
  await page.getByRole('button', { name: 'رویداد جدید', exact: true }).click();
  await editor.getByLabel('عنوان').fill('آزمون');
  await editor.getByRole('button', { name: 'ثبت رویداد' }).click();
  const saved = page.getByRole('button', { name: /^آزمون/ });
  await expect(saved).toContainText('09:00');
  // The view stood at 12:00 and the event is at 09:00, so it has to move to what was just saved.
  await expect(saved).toBeInViewport();

  await page.getByRole('tab', { name: 'سال' }).click();
  await expect(page.locator('app-year-view [aria-current]')).toBeInViewport();

  await page.getByRole('tab', { name: 'هفته' }).click();
  const view = page.getByRole('region', { name: 'ساعت‌های هفته' });
  await expect(view).toBeVisible();
  // The hours must keep more than 192 of the 390 pixels, in spite of the twenty events above them.
  expect((await view.boundingBox())!.height).toBeGreaterThan(3 * 64);
  // Read out, the week is not a row of 168 buttons for a new event.
  await expect(page.getByRole('button', { name: /^رویداد جدید/ })).toHaveCount(1);
});
