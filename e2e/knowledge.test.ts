/*
 * Covers notes and flashcards on a phone-sized screen, above all that nothing a student has
 * written gets lost. Notes are written through the form, then looked for in the list, after a
 * reload, in a second tab or after signing in again. Failures are injected on the server's side
 * just before the step they are meant for, and a later attempt is expected to succeed. Where many
 * notes or cards are needed, they are posted straight to the API with the student's own headers.
 */
import { expect, type Locator, type Page, test } from '@playwright/test';
import { findAccessibilityFaults } from './accessibility';
import { controls } from './controls';
import { doubleTap } from './mouse';
import { ownLink, signUp } from './student';
import { waitForBriefText } from './time';

test.use({ viewport: { width: 390, height: 844 } });

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const slips = (page: Page) => page.locator('note-list li');

/**
 * Returns after the click on save without waiting for the outcome, because one caller expects it
 * to fail. Callers check the list or the message themselves.
 */
async function write(page: Page, { title, content = '' }: { title: string; content?: string }) {
  await button(page, 'یادداشت جدید').click();
  await page.getByLabel('عنوان یادداشت').fill(title);
  await page.getByLabel('متن یادداشت').fill(content);
  await button(page, 'ذخیره').click();
}

test('a note is written, found in other letters, changed and deleted', async ({ page }) => {
  await signUp(page);
  await page.goto('/knowledge');
  await expect(page.getByText('هنوز یادداشتی ندارید')).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await write(page, { title: 'همانندسازی دنا', content: 'هلیکاز مارپیچ را باز می‌کند.' });
  await write(page, { title: 'شتاب ثابت' });
  // An array is matched item by item and in order, so this also checks that the newest note comes
  // first.
  await expect(slips(page)).toContainText(['شتاب ثابت', 'همانندسازی دنا']);
  expect(await findAccessibilityFaults(page)).toEqual([]);

  // Typed with the Arabic letters ي and ك, while the note has the Persian ی and ک. The two words
  // are also not neighbours in the text, so each has to be found by itself.
  await page.getByLabel('جستجو در یادداشت‌ها').fill('هليكاز باز');
  await expect(slips(page)).toHaveText([/همانندسازی دنا/]);
  await slips(page).getByRole('button').click();
  await expect(page.getByLabel('متن یادداشت')).toHaveValue('هلیکاز مارپیچ را باز می‌کند.');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.getByLabel('برچسب‌ها').fill('فصل یک');
  await button(page, 'ذخیره').click();
  // The search is still filled in, so the list has a single button and the click is unambiguous.
  await slips(page).getByRole('button').click();
  await expect(page.getByLabel('برچسب‌ها')).toHaveValue('فصل یک');
  await button(page, 'حذف').click();
  // The other note does not match the search, hence the empty list. The reload clears the search
  // and brings that note back.
  await expect(page.getByText('هنوز یادداشتی ندارید')).toBeVisible();
  await page.reload();
  await expect(slips(page)).toHaveText([/شتاب ثابت/]);
});

test('a new note that could not be saved is there again after a reload', async ({ page }) => {
  await signUp(page);
  await page.goto('/knowledge');
  await controls(page).injectFault('/knowledge/notes', {
    method: 'POST',
    status: 500,
    message: 'ذخیره نشد.',
  });
  const told = waitForBriefText(page, 'ذخیره نشد.');
  await write(page, { title: 'مرور آخر هفته' });
  await told;
  // After the failure the form stays open with its text.
  await expect(page.getByLabel('عنوان یادداشت')).toHaveValue('مرور آخر هفته');

  await page.reload();
  await button(page, 'یادداشت جدید').click();
  await expect(page.getByLabel('عنوان یادداشت')).toHaveValue('مرور آخر هفته');
  await button(page, 'ذخیره').click();
  await expect(slips(page)).toHaveText([/مرور آخر هفته/]);
  // Once the note is saved the draft has served its purpose, and the next new note starts empty.
  await button(page, 'یادداشت جدید').click();
  await expect(page.getByLabel('عنوان یادداشت')).toHaveValue('');
});

test('a note that is open in two tabs keeps what was written in either', async ({ page, context }) => {
  await signUp(page);
  await page.goto('/knowledge');
  await write(page, { title: 'شتاب', content: 'یک' });
  const other = await context.newPage();
  await other.goto('/knowledge');
  // Both tabs open the note before either changes it, so the second one holds the old text when
  // the first saves.
  for (const tab of [page, other]) await slips(tab).getByRole('button').click();
  await page.getByLabel('متن یادداشت').fill('یک و دو');
  await button(page, 'ذخیره').click();
  // The save has to be complete before the other tab is told to look, or it would fetch the old
  // text again.
  await expect(slips(page)).toHaveText([/یک و دو/]);

  await other.evaluate(() => window.dispatchEvent(new Event('focus'))); // the student looks at it
  await expect(other.getByLabel('متن یادداشت')).toHaveValue('یک و دو');
  // Puts the cursor behind the text that has just arrived. Typing adds to it, whereas fill would
  // replace it.
  await other.getByLabel('متن یادداشت').press('Control+End');
  await other.keyboard.type(' و سه');
  await button(other, 'ذخیره').click();
  await expect(slips(other)).toHaveText([/یک و دو و سه/]);
});

test('a new note that was never saved is there again after a reload, Back and «بازگشت»', async ({ page }) => {
  await signUp(page);
  await page.goto('/knowledge');
  const title = page.getByLabel('عنوان یادداشت');
  const open = () => button(page, 'یادداشت جدید').click();
  await open();
  await title.fill('مرور');
  // The title is typed once, before the loop, so the same draft has to survive all three ways of
  // leaving in turn.
  for (const leave of [
    () => page.reload(),
    () => page.goBack().then(() => page.goForward()),
    () => page.getByRole('tabpanel').getByRole('button', { name: 'بازگشت' }).click(),
  ]) {
    await leave();
    await open();
    await expect(title).toHaveValue('مرور');
  }
});

test('a double tap in a review counts once, also on a small phone, and long cards can be answered', async ({
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 560 });
  const { headers } = await signUp(page);
  // Creates decks and cards without the screens, and unwraps the `data` that the API puts around
  // its answers.
  const post = async (path: string, data: object) => {
    const reply = await page.request.post(`/api/v1/knowledge/decks${path}`, { headers, data });
    return ((await reply.json()) as { data: { id: string } }).data;
  };
  const { id } = await post('', { name: 'لغت' });
  // Sixty times fifteen characters make 900, far more than fits on this screen. The back repeats
  // the front with an exclamation mark after the last space, by which the answer is recognised
  // below.
  for (const front of ['cell', 'photosynthesis '.repeat(60)]) {
    await post(`/${id}/cards`, { front, back: `${front}!` });
  }
  await page.goto('/knowledge');
  await page.getByRole('tab', { name: 'فلش‌کارت' }).click();
  await button(page, 'مرور لغت').click();
  // A ratio of 1 asks for the whole button, not just an edge of it.
  await expect(button(page, 'نمایش پاسخ')).toBeInViewport({ ratio: 1 });
  await button(page, 'نمایش پاسخ').click();
  await doubleTap(button(page, 'درست'));
  // One tap leads to the second card. Had the other tap counted too, it would have acted on that
  // card.
  await expect(page.getByText('2 / 2')).toBeVisible();
  // What has no room beside its buttons is read from its first line.
  const beginsInSight = async (text: Locator) => {
    // A long text centred in too little room would begin above the window, with a negative y.
    // Polling gives the card time to settle.
    await expect.poll(async () => (await text.boundingBox())!.y).toBeGreaterThan(0);
  };
  await beginsInSight(page.getByRole('heading', { name: 'photosynthesis' }));
  await button(page, 'نمایش پاسخ').click();
  await beginsInSight(page.getByText('photosynthesis !'));
  await button(page, 'نادرست').click();
  await expect(page.getByText('مرور تمام شد!')).toBeVisible();
});

test('what was written when the session ended is there after the next sign-in', async ({ page }) => {
  const { phone, password } = await signUp(page);
  const title = page.getByLabel('عنوان یادداشت');
  const comeBack = async () => {
    await page.getByLabel('شماره موبایل').fill(phone);
    await page.getByLabel('رمز عبور', { exact: true }).fill(password);
    await page.getByRole('button', { name: 'ورود به حساب' }).click();
    // Waits until the sign-in is complete, as navigating earlier could cut it off.
    await expect(ownLink(page)).toBeVisible();
    await page.goto('/knowledge');
  };
  await page.goto('/knowledge');
  await button(page, 'یادداشت جدید').click();
  await title.fill('مرور آخر هفته');
  await controls(page).revoke(phone, 'session'); // the page hears of it while one writes
  await comeBack();
  await button(page, 'یادداشت جدید').click();
  await expect(title).toHaveValue('مرور آخر هفته');

  // Refusing the save alone might be mended by renewing the session. With the renewal refused as
  // well, the student has to sign in again.
  await controls(page).injectFault('/identity/refresh', { status: 401 });
  await controls(page).injectFault('/knowledge/notes', { method: 'POST', status: 401 });
  await button(page, 'ذخیره').click();
  await comeBack();
  await button(page, 'یادداشت جدید').click();
  await expect(title).toHaveValue('مرور آخر هفته');
  // Both faults are used up by now, so this save goes through.
  await button(page, 'ذخیره').click();
  await expect(slips(page)).toHaveText([/مرور آخر هفته/]);
});

test('older notes come while one scrolls', async ({ page }) => {
  const { headers } = await signUp(page);
  const add = async (i: number) => {
    const data = { title: `نکته ${i}`, content: '' };
    const reply = await page.request.post('/api/v1/knowledge/notes', { data, headers });
    // The server's answer is passed as the message, so a failure says why it was refused.
    expect(reply.ok(), await reply.text()).toBe(true);
  };
  // Written alone and first, so it is certainly the oldest. The others are sent eight at a time,
  // and their order within a group is open.
  await add(1);
  // Starts at 2 and ends with the group from 98 to 105: thirteen groups of eight are 104 notes,
  // 105 with the first.
  for (let i = 2; i <= 105; i += 8) await Promise.all([0, 1, 2, 3, 4, 5, 6, 7].map(more => add(i + more)));
  await page.goto('/knowledge');
  // The first load brings 100 notes; reaching the last of them fetches the other five.
  await expect(slips(page)).toHaveCount(100);
  await slips(page).last().scrollIntoViewIfNeeded();
  await expect(slips(page)).toHaveCount(105);
  await expect(slips(page).last()).toContainText('نکته 1');

  await slips(page).last().click();
  await page.getByRole('button', { name: 'بازگشت', exact: true }).last().click();
  // Coming back from a note must restore both the notes loaded later and the place in the list.
  await expect(slips(page).last()).toBeInViewport();
});

test('a list that failed can be asked for again', async ({ page }) => {
  await signUp(page);
  await controls(page).injectFault('/knowledge/notes', { status: 500 });
  await page.goto('/knowledge');
  const alert = page.getByRole('alert');
  await expect(alert).toContainText('دوباره امتحان کن');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  // The fault hit the first request, so asking again succeeds and shows the empty list.
  await alert.getByRole('button').click();
  await expect(page.getByText('هنوز یادداشتی ندارید')).toBeVisible();
});

test('a deck is made, filled and reviewed by keyboard alone', async ({ page }) => {
  await signUp(page);
  await page.goto('/knowledge');
  // Tabs follow the reading direction too: left leads from the notes to the flashcards.
  await page.getByRole('tab', { name: 'یادداشت‌ها' }).press('ArrowLeft');
  await button(page, '+ دسته جدید').press('Enter');
  await page.getByLabel('نام دسته‌بندی').fill('لغت');
  await expect(button(page, 'ایجاد')).toBeEnabled();
  // Sent from the name field, which still has the focus, so Enter has to submit the form.
  await page.keyboard.press('Enter');
  // A deck without cards offers nothing to go through.
  await expect(button(page, 'مرور لغت')).toBeDisabled();

  for (const [front, back] of [
    ['cell', 'یاخته'],
    ['force', 'نیرو'],
  ] as const) {
    await button(page, '+ کارت لغت').press('Enter');
    await page.getByLabel('سوال').fill(front);
    await page.getByLabel('پاسخ').fill(back);
    await button(page, 'افزودن کارت').press('Enter');
    // The form has to be gone before the next round, which opens it again and fills the same
    // fields.
    await expect(page.getByLabel('سوال')).toHaveCount(0);
  }
  await expect(page.getByText('2 کارت')).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);

  await button(page, 'مرور لغت').press('Enter');
  await expect(page.getByText('1 / 2')).toBeVisible();
  // The answer must not be in the page at all yet, since a screen reader could otherwise give it
  // away.
  await expect(page.getByText('یاخته')).toHaveCount(0);
  await page.keyboard.press('Enter'); // shows the answer
  await expect(page.getByText('یاخته')).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  const answered = () => page.waitForResponse(/\/answer$/);
  // Listens before the keys are pressed, as the reply may come before the test would begin to
  // wait.
  const first = answered();
  await page.keyboard.press('Tab'); // wrong
  await page.keyboard.press('Tab'); // right
  await page.keyboard.press('Enter');
  await first;
  await expect(page.getByText('2 / 2')).toBeVisible();
  // Pressed without Tab, so the focus must have moved to the next card's button for showing the
  // answer.
  await page.keyboard.press('Enter');
  const second = answered();
  await button(page, 'درست').press('Enter');
  await second;
  await expect(page.getByText('مرور تمام شد!')).toBeVisible();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Enter');

  // Neither is due for some minutes.
  const queue = page.waitForResponse(/\/review/);
  await button(page, 'مرور لغت').click();
  // An empty array matches nothing but an empty array here, so a single card still due would fail
  // the test.
  expect(await (await queue).json()).toMatchObject({ data: [] });
  await expect(button(page, 'مرور لغت')).toBeVisible();
});
