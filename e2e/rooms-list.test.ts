/*
 * Walks through the list of study rooms on a phone-sized screen: making rooms, searching,
 * filtering, entering by link, and coming back. Tests that need rooms beforehand sign up a host
 * and post them through the API, then open the list. Friends get a browser context of their own,
 * so that both students stay signed in side by side. The clock and server errors are steered
 * through `controls` before the page that depends on them is opened.
 */
import { expect, type Page } from '@playwright/test';
import type { RoomEditRequest } from '#contract/rooms';
import { findFaultsInThemes } from './accessibility';
import { controls } from './controls';
import { doubleTap } from './mouse';
import { test } from './own-server';
import { signUp } from './student';
import { noon } from './time';

/**
 * Kept as a value because it serves twice: for the page that each test is given and for the
 * contexts opened by hand for a friend.
 */
const onPhone = { viewport: { width: 390, height: 844 } };
test.use(onPhone);

type Student = Awaited<ReturnType<typeof signUp>>;
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Finds a card by a part of its text, so titles used in the same test must not contain one
 * another; «با صدا» and «بی صدا» do not.
 */
const card = (page: Page, title: string) => page.locator('room-card', { hasText: title });
const tab = (page: Page, name: string) => page.getByRole('tab', { name });

/**
 * Throws with the server's own words if the request fails, so a broken preparation stops here and
 * not later at a card that is missing. The path is appended to the rooms address; an empty one
 * makes a room.
 */
async function post<T>(page: Page, { headers }: Student, path: string, data: object): Promise<T> {
  const reply = await page.request.post(`/api/v1/rooms${path}`, { headers, data });
  if (!reply.ok()) throw new Error(await reply.text());
  return ((await reply.json()) as { data: T }).data;
}

/**
 * Public with fifty places unless told otherwise. `post` accepts any object, so `satisfies` is
 * what makes the compiler check that the body is a complete request.
 */
const makeRoom = (page: Page, student: Student, room: Partial<RoomEditRequest>) =>
  post<{ id: string }>(page, student, '', {
    title: 'اتاق',
    capacity: 50,
    isPublic: true,
    voiceEnabled: false,
    pttEnabled: false,
    ...room,
  } satisfies RoomEditRequest);

test('a student makes a room; a friend finds it, joins once and comes back to the list as it was', async ({
  page,
  browser,
}) => {
  await signUp(page);
  await page.goto('/rooms');
  await button(page, 'ساخت اتاق').click();
  const sheet = page.getByRole('dialog');
  await sheet.getByLabel('نام اتاق').fill('شیمی آلی');
  await sheet.getByRole('radio', { name: 'آیکن target' }).click();
  await sheet.getByRole('radio', { name: '۱۰', exact: true }).click();
  // Enter in the title field has to submit the form, without a press on its button.
  await sheet.getByLabel('نام اتاق').press('Enter');
  await expect(sheet).toBeHidden();
  await expect(tab(page, 'اتاق‌های من')).toHaveAttribute('aria-selected', 'true');
  // Whoever makes the room is its first member, so with ten places chosen it reads one of ten at
  // once.
  await expect(card(page, 'شیمی آلی')).toContainText('۱ از ۱۰ نفر');

  const friend = await (await browser.newContext(onPhone)).newPage();
  // Records method and path of each request from before signing up. The query is left out, so a
  // count by ending finds the list request whatever search or filter it carries.
  const requests: string[] = [];
  friend.on('request', request => requests.push(`${request.method()} ${new URL(request.url()).pathname}`));
  const countOf = (end: string) => requests.filter(request => request.endsWith(end)).length;
  await signUp(friend, 'امید');
  await friend.goto('/rooms');
  // Typed with the Arabic letter «ي» and a space at the end, while the title has the Persian «ی».
  // The search must treat the two letters as one, yet leave the field as it was typed.
  await friend.getByLabel('جستجوی اتاق‌ها').fill('شيمي ');
  await expect(friend.getByRole('list', { name: 'فهرست اتاق‌ها، ۱ اتاق' })).toBeVisible();
  await expect(friend.getByLabel('جستجوی اتاق‌ها')).toHaveValue('شيمي '); // and more words may follow
  // The second tap must not send a second join; the count is taken once the room is open.
  await doubleTap(card(friend, 'شیمی آلی').getByRole('button'));
  await expect(friend.getByRole('heading', { level: 1, name: 'شیمی آلی' })).toBeVisible();
  expect(countOf('/join')).toBe(1);

  // Going back must show the list without loading it again, hence the same number of requests. The
  // card still has to say two of ten and offer entry, so the list that was kept must have learned
  // of the join.
  const lists = countOf('/rooms/v2');
  await friend.goBack();
  await expect(card(friend, 'شیمی آلی')).toContainText('۲ از ۱۰ نفر');
  await expect(card(friend, 'شیمی آلی').getByRole('button')).toHaveText('ورود');
  expect(countOf('/rooms/v2')).toBe(lists);
});

test('what was chosen for a new room is there again after Back and a reload, until it is made', async ({
  page,
}) => {
  await signUp(page);
  await page.goto('/rooms');
  const sheet = page.getByRole('dialog', { name: 'ساخت اتاق تازه' });
  const title = sheet.getByLabel('نام اتاق');
  const isPrivate = sheet.getByRole('radio', { name: 'خصوصی' });
  await button(page, 'ساخت اتاق').click();
  await title.fill('شیمی آلی');
  await isPrivate.click();
  // Back must close the sheet and stay on the list, as the next step presses the list's button
  // again. The second round reloads with the sheet open. After both, title and privacy have to be
  // as they were chosen.
  for (const leave of [() => page.goBack(), () => page.reload()]) {
    await leave();
    await expect(sheet).toBeHidden();
    await button(page, 'ساخت اتاق').click();
    await expect(title).toHaveValue('شیمی آلی');
    await expect(isPrivate).toBeChecked();
  }
  await title.press('Enter');
  await expect(card(page, 'شیمی آلی')).toContainText('خصوصی');
  await button(page, 'ساخت اتاق').click();
  // Making the room uses the draft up: the next sheet starts empty and public again.
  await expect(title).toHaveValue('');
  await expect(isPrivate).not.toBeChecked();
});

test('a link opens a private room, and leaves no code in the address', async ({ page, browser }) => {
  const host = await signUp(page);
  const { id } = await makeRoom(page, host, { title: 'خلوت', isPublic: false });
  const { code } = await post<{ code: string }>(page, host, `/${id}/invite-link`, {});

  const friend = await (await browser.newContext(onPhone)).newPage();
  await signUp(friend, 'امید');
  await friend.goto('/rooms');
  // A card also counts as hidden on a page that has not been drawn yet, so the heading is awaited
  // before its absence is checked.
  await expect(friend.getByRole('heading', { name: 'اتاق‌های مطالعه' })).toBeVisible();
  await expect(card(friend, 'خلوت')).toBeHidden();
  await friend.goto(`/r/${code.toLowerCase()}`);
  // The link had the code in lower case; the field must show it in the form in which it was
  // issued.
  await expect(friend.getByRole('dialog').getByRole('textbox')).toHaveValue(code);
  await button(friend, 'ورود به اتاق').click();
  await expect(friend.getByRole('dialog')).toBeHidden();
  await expect(card(friend, 'خلوت')).toContainText('خصوصی');
  // The pattern ends at the path, so neither the code nor a query may be left behind it.
  await expect(friend).toHaveURL(/\/rooms$/);
});

test('the list is narrowed by keyboard, and each filter goes with one tap', async ({ page }) => {
  const host = await signUp(page);
  await makeRoom(page, host, { title: 'با صدا', voiceEnabled: true });
  await makeRoom(page, host, { title: 'بی صدا' });
  await page.goto('/rooms');
  await button(page, 'فیلتر').press('Enter');
  // End jumps to the last choice of the group, which is the alphabetical order. Together with the
  // voice filter below this makes the two active filters that the button counts.
  await page.getByRole('radio', { name: 'پرازدحام‌ترین' }).press('End');
  await expect(page.getByRole('radio', { name: 'الفبایی' })).toBeFocused();
  await button(page, 'گفتگوی صوتی دارند').press('Space');
  await button(page, 'نمایش اتاق‌ها').press('Enter');
  await expect(card(page, 'بی صدا')).toBeHidden();
  await expect(card(page, 'با صدا')).toBeVisible();
  await expect(button(page, 'فیلتر، ۲ مورد فعال')).toBeVisible();
  await button(page, 'حذف گفتگوی صوتی').click();
  await expect(card(page, 'بی صدا')).toBeVisible();

  // The page reads from right to left, so ArrowLeft moves on to the next tab and ArrowRight moves
  // back.
  await tab(page, 'کاوش').press('ArrowLeft');
  await expect(tab(page, 'اتاق‌های من')).toBeFocused();
  await expect(button(page, 'فیلتر، ۱ مورد فعال')).toBeHidden();
  await tab(page, 'اتاق‌های من').press('ArrowRight');
  // One filter, the order, was still active before the tabs were changed. The button's name is
  // matched in full, so plain «فیلتر» means that changing tabs has dropped it as well.
  await expect(button(page, 'فیلتر')).toBeVisible();
});

test('the daily room opens for everybody at its hour', async ({ page }) => {
  // Set to five hours before noon and then moved on by two, the clock stands three hours before
  // noon when the student signs up.
  await controls(page).setClock(new Date(noon.getTime() - 5 * 3_600_000));
  await controls(page).moveClock(2 * 3_600_000);
  await signUp(page);
  await page.goto('/home');
  await page.getByRole('link', { name: /^اتاق‌های مطالعه/ }).click();
  await page.locator('daily-room-card').getByRole('button', { name: 'ورود' }).click();
  // The path has to end in a room's id, 36 characters of hexadecimal digits and hyphens, and not
  // merely in the list.
  await expect(page).toHaveURL(/\/rooms\/[\da-f-]{36}$/);
});

test('a list that fails says so, and comes when it is asked for again', async ({ page }) => {
  await signUp(page);
  // The fault must be in place before the page asks for the list. It applies once, so the first
  // load fails and the retry gets through.
  await controls(page).injectFault('/rooms/v2', { status: 500, times: 1 });
  await page.goto('/rooms');
  await expect(page.getByRole('alert')).toContainText('اتاق‌ها باز نشد.');
  await button(page, 'دوباره امتحان کنید').click();
  await expect(page.getByRole('alert')).toBeHidden();
});

test('the rooms shut nobody out', async ({ page }) => {
  test.slow();
  const host = await signUp(page);
  await makeRoom(page, host, { title: 'آرام', accentColor: '#A16207', voiceEnabled: true });
  await makeRoom(page, host, { title: 'پنهان', isPublic: false });
  await page.goto('/rooms');
  // The rooms must be on the screen first, or the check would judge a list that is still loading.
  // The private room appears under the student's own rooms, which is why that tab is checked
  // separately.
  await expect(card(page, 'آرام').first()).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  await tab(page, 'اتاق‌های من').click();
  await expect(card(page, 'پنهان')).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  await button(page, 'ساخت اتاق').click();
  await page.getByRole('switch', { name: 'گفتگوی صوتی' }).click();
  await expect(page.getByRole('radio', { name: 'آیکن target' })).toBeVisible();
  // The selector limits this check to the open sheet; the list was checked before.
  expect(await findFaultsInThemes(page, '[role=dialog]')).toEqual([]);
  await page.keyboard.press('Escape');
  await tab(page, 'کاوش').click();
  await button(page, 'فیلتر').click();
  expect(await findFaultsInThemes(page, '[role=dialog]')).toEqual([]);
});
