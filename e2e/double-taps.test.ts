/*
 * Checks that a double tap acts once, while taps that are meant separately all count. The table of
 * cases drives one test each: a new student signs up, `find` prepares the screen and returns the
 * target, `touchInARow` taps it twice, and `left` must then match exactly one element. The tests
 * after it cover the other side: neighbouring buttons, longer series of taps and slower ones.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { touchInARow } from './mouse';
import { signUp, signUpElsewhere } from './student';

test.use({ viewport: { width: 1024, height: 768 }, hasTouch: true });

type Student = Awaited<ReturnType<typeof signUp>>;
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * Prepares data through the API instead of the screen. A refused request fails the test at once,
 * with the server's answer as the message.
 */
async function ask(page: Page, { headers }: Student, method: string, path: string, data?: object) {
  const reply = await page.request.fetch(`/api/v1${path}`, { method, headers, data });
  expect(reply.ok(), await reply.text()).toBe(true);
  return ((await reply.json()) as { data: { id: string } }).data;
}

/**
 * Returns a function, so it can stand in the table as a `find` or be called on the spot with a
 * page, as the longer cases do.
 */
const open = (address: string, name: string | RegExp) => async (page: Page) => {
  await page.goto(address);
  return button(page, name);
};
const dialog = (page: Page) => page.getByRole('dialog').or(page.getByRole('alertdialog'));

/** What is pressed twice, and what there is exactly once after it. */
type Case = [
  what: string,
  find: (page: Page, student: Student) => Promise<Locator>,
  left: (page: Page) => Locator,
];

/**
 * The cases are built so that a second tap that got through changes the count: where something is
 * removed there are two to begin with, and one must stay.
 */
const cases: Case[] = [
  ['sharing a profile', open('/profile', 'فرستادن لینک پروفایل'), dialog],
  ['signing out', open('/profile', 'خروج از حساب'), dialog],
  ['clearing a device', open('/settings?tab=data', 'پاک کن'), dialog],
  ['the dial', open('/activity', 'شروع'), page => button(page, 'مکث')],
  [
    'following somebody',
    async page => {
      const { id } = await ask(page, await signUpElsewhere(page, 'مینا'), 'GET', '/identity/me');
      return open(`/users/${id}`, 'دنبال کن')(page);
    },
    page => button(page, 'دنبال می‌کنی'),
  ],
  [
    'refusing a battle',
    async (page, student) => {
      // The challenged one is the student on the page; the two battles come from others, as a
      // refusal needs battles that were received.
      const { id: challengedUserId } = await ask(page, student, 'GET', '/identity/me');
      for (const name of ['رضا', 'مینا']) {
        const battle = { challengedUserId, challengedUsername: 'سارا', durationDays: 3 };
        await ask(page, await signUpElsewhere(page, name), 'POST', '/challenges', battle);
      }
      return (await open('/leaderboard?tab=battles', 'رد')(page)).first();
    },
    page => button(page, 'رد'),
  ],
  [
    'taking away a filter, whose place the next one takes',
    async page => {
      await (await open('/rooms', 'فیلتر')(page)).click();
      for (const name of ['جای خالی دارند', 'گفتگوی صوتی دارند', 'نمایش اتاق‌ها']) {
        await button(page, name).click();
      }
      return button(page, /^حذف/).first().locator('app-icon');
    },
    page => button(page, /^حذف/),
  ],
  [
    'unfolding the contents of a long text',
    async page => {
      await page.setViewportSize({ width: 390, height: 768 });
      await page.goto('/privacy');
      // A second tap that counted would fold the contents again, and no open `details` would be
      // left.
      return page.locator('summary');
    },
    page => page.locator('details[open]'),
  ],
  [
    'deleting a task',
    async (page, student) => {
      for (const title of ['مرور', 'تست']) {
        await ask(page, student, 'POST', '/planning/todos', { title, priority: 'Medium' });
      }
      return (await open('/planning', /^حذف/)(page)).first();
    },
    page => button(page, /^حذف/),
  ],
];

for (const [what, find, left] of cases) {
  test(`a double tap is one tap: ${what}`, async ({ page }) => {
    const target = await find(page, await signUp(page));
    const isDone = () => expect(left(page)).toHaveCount(1);
    await touchInARow([target, target], isDone);
    // The inner callback runs in the second frame, after the first has been drawn. A late effect
    // of the second tap can thus show before the count is checked again.
    await page.evaluate(
      () => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))),
    );
    await isDone();
    await expect(left(page)).toBeEnabled(); // and not about to vanish
  });
}

test('a welcome goes one step with a double tap, and two with quick taps side by side', async ({ page }) => {
  await page.goto('/welcome');
  const next = button(page, 'بعدی');
  // Two taps on the same button lead from step 1 to 2. The next two hit different buttons, so both
  // count and the last one decides: step 4.
  await touchInARow([next, next]);
  await expect(button(page, 'صفحه 2')).toHaveAttribute('aria-current', 'step');
  await touchInARow([button(page, 'صفحه 3'), button(page, 'صفحه 4')]);
  await expect(button(page, 'صفحه 4')).toHaveAttribute('aria-current', 'step');
});

test('whoever goes on tapping after a double tap is heard', async ({ page }) => {
  await page.goto('/welcome');
  const next = button(page, 'بعدی');
  // Of four taps on the same button two count: 1 to 2 with the first pair, 2 to 3 after it.
  await touchInARow([next, next, next, next]);
  await expect(button(page, 'صفحه 3')).toHaveAttribute('aria-current', 'step');
});

test('a stepper takes each of several quick taps', async ({ page }) => {
  await signUp(page);
  await page.goto('/activity');
  await button(page, 'تنظیمات پومودورو').tap();
  const more = button(page, 'افزایش استراحت کوتاه');
  await touchInARow([more, more, more, more]);
  await expect(more.locator('..')).toContainText('۹');
});

test('whoever taps every 0.35 seconds means each tap', async ({ page }) => {
  const student = await signUp(page);
  for (const title of ['مرور', 'تست', 'خلاصه']) {
    await ask(page, student, 'POST', '/planning/todos', { title, priority: 'Medium' });
  }
  await page.goto('/planning');
  const remove = button(page, /^حذف/);
  // All three have to be drawn before the countdown starts, or a list still loading could pass for
  // one with tasks removed.
  await expect(remove).toHaveCount(3);
  let left = 3;
  // The number falls once per call, and `toHaveCount` then retries with that same number. So it
  // may be called only once after a tap: it expects 2, then 1, then 0.
  const isGone = () => expect(remove).toHaveCount(--left);
  await touchInARow([remove.first(), remove.first(), remove.first()], isGone, 0.35);
  await isGone();
});
