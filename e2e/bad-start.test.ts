/*
 * Checks that a screen opened while its server requests are being lost fills in by itself once
 * they get through again. Each entry of the table of screens becomes its own test: a new student
 * is signed up and given data, the page is opened with its requests cut off, the line is restored,
 * and the listed facts must appear without a reload. The data has to be stored before the
 * disturbance begins, and the texts in the table follow from the values sent there, so the two
 * change together.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { controls } from './controls';
import { disturb } from './disturb';
import { logElsewhere, ownLink, signUp } from './student';

type Student = Awaited<ReturnType<typeof signUp>>;

/** What the server knows of the student, for every screen to show. */
async function fill(page: Page, student: Student) {
  // Sends one record as the student and hands back the `data` of the reply. A refused request
  // throws with its path and the server's text, so a test stops here rather than later at a fact
  // that could never appear.
  const send = async (method: 'POST' | 'PUT', path: string, data: object) => {
    const reply = await page.request.fetch(`/api/v1${path}`, { method, headers: student.headers, data });
    if (!reply.ok()) throw new Error(`${path}: ${await reply.text()}`);
    return ((await reply.json()) as { data: { id: string } }).data;
  };
  // The event below is put on the current day in Tehran. 08:00Z is 11:30 there, so the event stays
  // within that day.
  const day = tehranDayKey(new Date());
  // One minute against the goal of 120 set below is 0.83 percent, which the home screen is
  // expected to show as ۱%.
  await logElsewhere(page, student, { minutes: 1, subjectName: 'فیزیک' });
  await send('PUT', '/identity/preferences/study', {
    pomodoroFocusMinutes: 25,
    pomodoroBreakMinutes: 5,
    dailyGoalMinutes: 120,
  });
  await send('PUT', '/identity/preferences', {
    themeId: 'ketavo',
    themeMode: 'dark',
    fontScale: 100,
    reduceMotion: false,
  });
  await send('POST', '/identity/username', { username: `s${student.phone}` });
  await send('POST', '/planning/todos', { title: 'تمرین حرکت', priority: 'High' });
  await send('POST', '/knowledge/notes', { title: 'قانون اهم', content: 'ولتاژ' });
  await send('POST', '/calendar/events', {
    title: 'کلاس شیمی',
    startAt: `${day}T08:00:00Z`,
    endAt: `${day}T09:00:00Z`,
    isAllDay: false,
    reminderMinutes: 0,
    color: '#2563eb',
  });
  await controls(page).notify(student.phone, { type: 'level.up', title: 'به سطح ۲ رسیدی' });
  // The room goes last because its `id` is the result, which fills in `:room` in the path.
  return send('POST', '/rooms', {
    title: 'شیمی آلی',
    capacity: 10,
    isPublic: false,
    voiceEnabled: false,
    pttEnabled: false,
  });
}

/** Each screen, and what it can only know from the server. */
const screens: Record<string, (page: Page) => Locator[]> = {
  '/home': page => [
    page.locator('app-study-summary-card', { hasText: 'هدف ۲ ساعت' }).getByText('۱%'),
    page.getByLabel('امتیاز کل، ۱ امتیاز'),
    page.getByRole('link', { name: /ورود به تاویک/ }),
    page.getByRole('link', { name: /اتاق‌های مطالعه — .* اتاق باز/ }),
    page.getByRole('button', { name: 'اعلان‌ها — ۱ خوانده‌نشده' }),
    page.getByRole('region', { name: 'مطالعات امروز' }).getByText('فیزیک'),
    page.getByRole('link', { name: 'پروفایل سارا — سطح ۱، ۱ امتیاز' }),
  ],
  '/activity': page => [page.getByRole('link', { name: 'دقیقه مطالعه امروز' }).getByText('۱')],
  '/activity?tab=manual': page => [page.getByText('با تایمر: ۱ دقیقه')],
  '/study': page => [page.getByText('1 دقیقه'), page.getByRole('radio', { name: 'فیزیک' })],
  '/tavik': page => [
    page.getByLabel('پیام برای تاویک'),
    page.getByRole('list', { name: 'پرسش‌های آماده' }).getByRole('button').first(),
  ],
  '/analytics': page => [page.locator('app-subject-card').getByText('فیزیک')],
  '/profile': page => [
    page.getByRole('button', { name: /۰ دنبال‌کننده/ }),
    page.getByRole('main').getByText(/^@s\d+$/),
  ],
  '/planning': page => [page.getByText('تمرین حرکت')],
  '/knowledge': page => [page.getByText('قانون اهم')],
  '/search': page => [page.getByRole('listitem').first()],
  '/calendar': page => [page.getByRole('button', { name: /کلاس شیمی/ })],
  '/settings?tab=study': page => [
    page.getByText('معادل ۲ ساعت در روز'),
    page.locator('html[data-mode="dark"]'),
  ],
  '/leaderboard': page => [page.getByText('سارا کریمی').first()],
  '/rooms': page => [page.locator('daily-room-card'), page.locator('room-card').first()],
  '/rooms/:room': page => [page.getByRole('heading', { name: 'شیمی آلی' })],
  '/invite': page => [page.getByRole('heading', { name: 'کد دعوت تو' })],
};

/** On a slow machine so many looks at the line have failed by then that the next one is a minute away. */
const timeout = 150_000;

for (const [path, truth] of Object.entries(screens)) {
  test(`${path} is right by itself when its first requests were lost`, async ({ page }) => {
    const room = await fill(page, await signUp(page));
    // Leaves the app first, so that no request of the page used for signing up can be taken for
    // one of the screen under test.
    await page.goto('about:blank');
    const restore = await disturb(page, /\/(api|hubs)\//);
    // Listening starts before the navigation, or a failure during loading could pass unnoticed and
    // the wait below would not end.
    const checked = page.waitForEvent('requestfailed', request => request.url().endsWith('/app/version'));
    await page.goto(path.replace(':room', room.id));
    await expect(ownLink(page)).toBeVisible();
    // The line is mended only after a request has really failed; otherwise the screen might load
    // normally and prove nothing.
    await checked;
    restore();
    for (const fact of truth(page)) await expect(fact).toBeVisible({ timeout });
  });
}
