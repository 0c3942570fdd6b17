/*
 * Opens each tool from the list, uses it once from start to end, and checks names, focus and
 * accessibility around that. `tools` maps the name on a card to the steps for that tool, and a
 * loop makes one test of each entry, handing it the open dialog with helpers for pressing buttons
 * and passing time. `prepare` gives every test a fresh student with a logged minute and a
 * flashcard, on which the figures expected in some entries rest. Two more tests cover entries made
 * on a slow line and the search for tools.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { logElsewhere, signUp } from './student';
import { waitForBriefText } from './time';

test.use({ viewport: { width: 390, height: 844 } });

/**
 * What the steps of a tool get from the loop below. `press` looks within the dialog and for the
 * exact name only.
 */
interface Use {
  page: Page;
  tool: Locator;
  press: (name: string) => Promise<void>;
  /** Lets so many seconds pass at once. */
  pass: (seconds: number) => Promise<void>;
}

/** Each tool, used from start to end. */
const tools: Record<string, (use: Use) => Promise<void>> = {
  تمرکز: async ({ tool, press, pass }) => {
    await press('شروع');
    await pass(2);
    await press('توقف');
    await expect(tool.getByRole('timer')).not.toHaveAccessibleName('25:00');
    // Going on early still counts as one session, as the total shows.
    await press('بعدی');
    await expect(tool).toContainText('استراحت کوتاه');
    await expect(tool).toContainText('مجموع: ۱ جلسه');
    await tool.getByRole('tab', { name: 'استراحت ۱۵' }).click();
    await expect(tool.getByRole('timer')).toHaveAccessibleName('15:00');
  },
  'کارهای امروز': async ({ tool, press }) => {
    await tool.getByLabel('کار جدید').fill('۳۰ تست ادبیات');
    await tool.getByLabel('اولویت').selectOption('زیاد');
    await press('افزودن');
    await tool.getByRole('checkbox', { name: '۳۰ تست ادبیات' }).click();
    await expect(tool).toContainText('همه کارها انجام شد!');
    await press('حذف ۳۰ تست ادبیات');
    await expect(tool).toContainText('برنامه‌ای برای امروز ندارید');
  },
  روزشمار: async ({ tool, press, pass }) => {
    await tool.getByLabel('نام رویداد').fill('کنکور');
    await tool.getByLabel('سال').selectOption('۱۴۱۳');
    await press('ثبت روزشمار');
    const event = tool.getByRole('listitem');
    await expect(event).toContainText('کنکور');
    // Kept to compare with: a second later the countdown has to read differently.
    const before = await event.innerText();
    await pass(1);
    await expect(event).not.toHaveText(before);
    await press('حذف کنکور');
    await expect(tool).toContainText('روزشماری ثبت نشده');
  },
  'سرعت تست': async ({ page, tool, press, pass }) => {
    await press('آسان');
    await press('شروع آزمون');
    await expect(tool.getByLabel('جواب')).toBeFocused();
    // Goes to whatever has the focus, hence the check before it. The number has to be a wrong
    // answer, as the next steps count on exactly one.
    await page.keyboard.type('۱۰۰۰');
    const told = waitForBriefText(page, 'اشتباه!');
    await page.keyboard.press('Enter');
    await told;
    await expect(tool.getByLabel('جواب')).toHaveValue('');
    // Runs out the whole test, after which the result shows.
    await pass(60);
    await expect(tool).toContainText(/پاسخ اشتباه\s*۱/);
    await press('دوباره تلاش کن');
  },
  'درصد تست': async ({ tool }) => {
    // 56 of 84 are 66.7 percent. With the switch on, three wrong answers cost one right one: 56 −
    // 12 / 3 = 52, and 52 of 84 are 61.9.
    await tool.getByLabel('تعداد سوالات').fill('۸۴');
    await tool.getByLabel('پاسخ صحیح').fill('۵۶');
    await tool.getByLabel('پاسخ غلط').fill('۱۲');
    await expect(tool).toContainText('۶۶.۷');
    await tool.getByRole('switch').click();
    await expect(tool).toContainText('۶۱.۹');
  },
  'تایمر پیشرفته': async ({ tool, press, pass }) => {
    await press('۱ ساعت');
    // Clears the hour that the button has just filled in, so that only the seconds count.
    await tool.getByLabel('ساعت').fill('');
    // More than a minute's worth on purpose: 119 seconds are 1:59, so the timer starts under
    // 00:01.
    await tool.getByLabel('ثانیه').fill('۱۱۹');
    await press('شروع تایمر');
    await expect(tool.getByRole('timer')).toHaveAccessibleName(/^00:01:/);
    await pass(119);
    await press('تایمر جدید');
  },
  'مقایسه آماری': async ({ tool }) => {
    // The one minute is what `prepare` has logged.
    await expect(tool).toContainText(/مطالعه امروز\s*۱ دقیقه/);
    await expect(tool.locator('li.today')).toContainText('۱');
  },
  'هدف هفتگی': async ({ tool, press }) => {
    await press('ویرایش هدف');
    // With a goal of two minutes, the minute logged by `prepare` makes 50 percent.
    await tool.getByLabel('دقیقه در هفته').fill('۲');
    await press('ذخیره');
    await expect(tool).toContainText('۵۰٪');
  },
  'شبیه‌ساز منفی': async ({ tool }) => {
    await tool.getByLabel('کل سوالات').fill('84');
    await tool.getByLabel('پاسخ صحیح').fill('50');
    await tool.getByLabel('پاسخ غلط').fill('10');
    await expect(tool.getByRole('row')).toHaveCount(8);
  },
  فلش‌کارت: async ({ tool, press }) => {
    // Deck and card come from `prepare`; their buttons hold more text than the name, hence the
    // patterns.
    await tool.getByRole('button', { name: /لغت/ }).click();
    await tool.getByRole('button', { name: /سوال/ }).click();
    await expect(tool).toContainText('یاخته');
    await press('بلد بودم');
    await expect(tool).toContainText('مرور کامل شد!');
    await press('دوباره مرور'); // with nothing due
    await press('انتخاب دک دیگر');
  },
  'یادداشت سریع': async ({ tool, press }) => {
    await tool.getByLabel('عنوان یادداشت').fill('سؤال از مشاور');
    await tool.getByLabel('متن یادداشت').fill('از کدام درس شروع کنم؟');
    await press('ذخیره یادداشت');
    await expect(tool.getByRole('listitem')).toContainText('سؤال از مشاور');
    // The field is emptied once the note is saved, ready for the next.
    await expect(tool.getByLabel('عنوان یادداشت')).toHaveValue('');
    await press('حذف سؤال از مشاور');
    await expect(tool).toContainText('هنوز یادداشتی ندارید');
  },
  اشتباهات: async ({ tool, press }) => {
    for (const [subject, topic] of [
      ['ریاضی', 'مشتق'],
      ['فیزیک', 'کار'],
    ] as const) {
      await tool.getByLabel('درس', { exact: true }).first().fill(subject);
      await tool.getByLabel('موضوع').fill(topic);
      await press('ثبت اشتباه');
      // Waits until the first entry is through, or the emptying of the field could wipe the topic
      // of the second.
      await expect(tool.getByLabel('موضوع')).toHaveValue('');
    }
    await press('ریاضی');
    // A list of one pattern also demands that there is just one item, so the other subject has to
    // be filtered out.
    await expect(tool.getByRole('listitem')).toHaveText([/مشتق/]);
    await press('حذف مشتق');
    // The filter is still on the subject whose only entry is gone; the count in the name shows
    // that one is left in all.
    await press('همه (۱)');
    await expect(tool.getByRole('listitem')).toHaveText([/کار/]);
  },
  'تنفس و آب': async ({ tool, press, pass }) => {
    await press('شروع');
    // Time also runs by itself, so the pattern takes any number of rounds from one to nine.
    await pass(16);
    await expect(tool).toContainText(/[۱-۹] دور کامل شد/);
    await press('لیوان ۷');
    // The seventh glass and one more make eight, which reaches the goal.
    await press('یک لیوان بیشتر');
    await expect(tool).toContainText('امروز به هدف آبرسانی رسیدید!');
  },
  فرمول‌نامه: async ({ tool, press }) => {
    await press('فیزیک');
    await tool.getByLabel('جستجوی فرمول').fill('انرژی');
    // Category and search apply together.
    await expect(tool.getByRole('listitem')).toHaveCount(2);
  },
};

/** What the tools show that read the student's data. */
async function prepare(page: Page) {
  const student = await signUp(page);
  // Sent as if from another device, so the tools have to get it from the server.
  await logElsewhere(page, student, { minutes: 1 });
  const post = async (path: string, data: object) => {
    const reply = await page.request.post(`/api/v1/knowledge/${path}`, { data, headers: student.headers });
    return ((await reply.json()) as { data: { id: string } }).data;
  };
  // The id is needed for the address that takes the cards.
  const { id } = await post('decks', { name: 'لغت' });
  await post(`decks/${id}/cards`, { front: 'cell', back: 'یاخته' });
}

for (const [name, use] of Object.entries(tools)) {
  test(`the tool ${name} does its work, shuts nobody out and leaves by Escape`, async ({ page }) => {
    await prepare(page);
    await page.clock.install();
    await page.goto('/tools');
    const card = page.getByRole('listitem').getByRole('button').filter({ hasText: name });
    // Opened by keyboard, so that the card has the focus it must get back at the end.
    await card.press('Enter');
    const tool = page.getByRole('dialog');
    await expect(tool).toHaveAccessibleName(name);
    // Steps begin only when no loading text is visible any more; hidden ones may stay.
    await expect(tool.getByText('در حال بارگذاری').filter({ visible: true })).toHaveCount(0);
    await use({
      page,
      tool,
      press: label => tool.getByRole('button', { name: label, exact: true }).click(),
      // Runs the timers one after another, as they would in real time, where a jump would fire
      // each at most once.
      pass: seconds => page.clock.runFor(seconds * 1000),
    });
    // Looks at the dialog in the state that the steps have left it in, such as with a result
    // shown.
    expect(await findAccessibilityFaults(page, '[role=dialog]')).toEqual([]);
    await page.keyboard.press('Escape');
    await expect(tool).toHaveCount(0);
    await expect(card).toBeFocused();
  });
}

test('what is entered while the line is slow is sent in turn', async ({ page }) => {
  await signUp(page);
  await page.goto('/tools');
  await page.getByRole('button', { name: 'کارهای امروز' }).click();
  // Replaced at once by the line below, as a promise runs its function immediately; the empty one
  // only satisfies the types.
  let answer = () => {};
  const held = new Promise<void>(resolve => (answer = resolve));
  await page.route('**/planning/todos', async route => {
    // Only new entries wait; the reading of the list goes through.
    if (route.request().method() === 'POST') await held;
    await route.continue();
  });
  const field = page.getByLabel('کار جدید');
  // All three are entered while the first is still unanswered, so the page has to keep the others
  // without losing one.
  for (const title of ['شیمی', 'فیزیک', 'زیست']) {
    await field.fill(title);
    await field.press('Enter');
  }
  answer();
  await expect(page.getByRole('checkbox')).toHaveCount(3);
  await expect(field).toHaveValue('');
});

test('tools are narrowed down by category and name', async ({ page }) => {
  await signUp(page);
  await page.goto('/tools');
  const cards = page.getByRole('listitem');
  await page.getByRole('button', { name: 'شروع جلسه' }).click();
  await page.getByRole('dialog', { name: 'تمرکز' }).getByRole('button', { name: 'بستن' }).click();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.getByRole('button', { name: 'زمان', exact: true }).click();
  await expect(cards).toHaveCount(3);
  await page.getByLabel('جستجوی ابزار').fill('تایمر');
  // The category is still chosen, so the search narrows down its three tools to one.
  await expect(cards).toHaveText([/تایمر پیشرفته/]);
  await page.getByLabel('جستجوی ابزار').fill('ماشین حساب');
  await expect(page.getByText('ابزاری یافت نشد')).toBeVisible();

  await page.setViewportSize({ width: 1280, height: 800 });
  // The count is of all tools and stays 14 though the search finds none. It equals the number of
  // entries in `tools`, so a new tool changes both.
  await expect(page.getByRole('button', { name: 'همه 14' })).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);
});
