/*
 * Plays students who share a study room, each on a page of their own, and checks what the room
 * shows them and how much study time the server has counted. Rooms are made through the HTTP API
 * with the headers that signing up returns, so the browser steps can begin at the room itself.
 * Tests about study time move the clock instead of waiting, then compare the screen with today's
 * total from the stats endpoint. Two tests start a second server process and give its address to
 * one of the students. Trouble is staged by holding or dropping the live connection's negotiate
 * request, going offline, closing or crashing a page, and killing a process.
 */
import { type Browser, expect, type Page } from '@playwright/test';
import postgres from 'postgres';
import type { RoomEditRequest, RoomSummary } from '#contract/rooms';
import { toPersianDigits } from '#contract/rules/digits';
import type { TodayStats } from '#contract/study';
import { findFaultsInThemes } from './accessibility';
import { test } from './own-server';
import { signUp } from './student';
import { holdTimers, noon, passMinutes, setTime } from './time';

test.use({ viewport: { width: 390, height: 844 } });

type Student = Awaited<ReturnType<typeof signUp>>;

/**
 * A name given as text must match in full, so «دعوت» does not also find «ساخت کد دعوت». A regular
 * expression serves where the name varies, as with the chat button, whose name grows by a count of
 * unread messages.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });
/**
 * Matches on a part of the row's text, so a first name is enough. The same row carries presence
 * and study time, which the tests read from it.
 */
const member = (page: Page, name: string) =>
  page.locator('participant-list').getByRole('listitem').filter({ hasText: name });

/**
 * Makes a private room unless the settings say otherwise; they are spread last and so win over the
 * defaults. followLink looks for words of the default title, so a room that is to be entered that
 * way has to keep them.
 */
async function createRoom(
  page: Page,
  { headers }: Student,
  settings: Partial<RoomEditRequest> = {},
): Promise<RoomSummary> {
  const data: RoomEditRequest = {
    title: '📚 شب‌های کنکور',
    capacity: 10,
    isPublic: false,
    voiceEnabled: true,
    pttEnabled: false,
    ...settings,
  };
  const reply = await page.request.post('/api/v1/rooms', { data, headers });
  return ((await reply.json()) as { data: RoomSummary }).data;
}

/** A student with a browser of their own, who has followed an invite link into the room. */
async function joinByLink(
  browser: Browser,
  name: string,
  code: string,
  room: RoomSummary,
  baseURL: string,
): Promise<Page> {
  // A context of its own keeps cookies and storage apart from the other students', so signing up
  // here signs nobody else out. Its base address decides which server process this student talks
  // to, as later paths are relative.
  const page = await (await browser.newContext({ baseURL })).newPage();
  await signUp(page, name);
  await followLink(page, code, room);
  return page;
}

async function followLink(page: Page, code: string, room: RoomSummary) {
  // The code is put into the link in lower case, so a code with letters lets the student in only
  // if letter case does not count.
  await page.goto(`/r/${code.toLowerCase()}`);
  await button(page, 'ورود به اتاق').click();
  await page.getByRole('link', { name: /شب‌های کنکور/ }).click();
  await expect(page).toHaveURL(`/rooms/${room.id}`);
}

/**
 * Asks the server and not the screen for today's total, in seconds.
 */
const studiedSeconds = async ({ request }: Page, { headers }: Student) => {
  const reply = await request.get('/api/v1/study/stats/today', { headers });
  return ((await reply.json()) as { data: TodayStats }).data.todaySeconds;
};

test('three students on two server processes meet in a private room, study, talk, and go their ways', async ({
  page,
  browser,
  server,
}) => {
  test.slow(); // three browsers
  const room = await createRoom(page, await signUp(page, 'سارا'));
  await page.goto(`/rooms/${room.id}`);
  await button(page, 'دعوت').click();
  await button(page, 'ساخت کد دعوت').click();
  const code = await page.getByRole('dialog').locator('.code b').textContent();
  await page.keyboard.press('Escape');

  // امید is on the second process while سارا and نیکی are on the first. سارا sees امید online only
  // if what happens on one process reaches the other.
  const second = await server.startAnother();
  const omid = await joinByLink(browser, 'امید', code!, room, second.address);
  const niki = await joinByLink(browser, 'نیکی', code!, room, server.address);
  await expect(member(page, 'امید')).toContainText('آنلاین');
  await expect(member(page, 'نیکی')).toContainText('آنلاین');

  // Side by side, also from another screen.
  for (const student of [page, omid]) await button(student, 'شروع مطالعه در اتاق').click();
  const session = (student: Page) => student.getByRole('dialog', { name: 'جلسه مطالعه در اتاق' });
  // The patterns are matched in order, and «شما» marks the row of whoever is looking. Both screens
  // must therefore list the students in the same order, with a different row marked. نیکی is
  // listed without having started to study.
  await expect(session(page).getByRole('listitem')).toContainText([/سارا.*شما/, /امید/, /نیکی/]);
  await expect(session(omid).getByRole('listitem')).toContainText([/سارا/, /امید.*شما/, /نیکی/]);
  await page.keyboard.press('Escape');
  // The session outlives both its dialog and the room's page: Escape only puts it away, and at
  // home it can be opened again with its timer running.
  await page.getByRole('link', { name: 'خانه', exact: true }).click();
  await expect(page).toHaveURL('/home');
  await button(page, 'بازکردن جلسه مطالعه').click();
  await expect(session(page).getByRole('timer')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(session(page)).toHaveCount(0); // or Back would close it
  // The wait is set up before going back, as a reply that came earlier would be missed. Once the
  // history is here, the message that امید sends below cannot be part of it and has to arrive
  // afterwards.
  const history = page.waitForResponse(/\/messages\?/);
  await page.goBack();
  await history;

  await omid.keyboard.press('Escape');
  await button(omid, /^گفتگوی اتاق/).click();
  await button(omid, 'ارسال پیام: من هم آمدم').click();
  // The unread count is part of the button's name, and the name is matched in full, so this click
  // also proves that exactly one message is unread.
  await button(page, 'گفتگوی اتاق، ۱ پیام خوانده‌نشده').click();
  await expect(page.getByRole('list', { name: 'پیام‌ها' })).toContainText(/امید کریمی.*من هم آمدم/);
  await page.keyboard.press('Escape');

  await button(omid, 'بستن گفتگو').click();
  await button(omid, 'گزارش تخلف نیکی کریمی').click();
  await button(omid, 'تبلیغ یا فروش').click();
  await omid.getByLabel('توضیحات (اختیاری)').fill('جزوه می‌فروشد');
  await button(omid, 'ارسال گزارش').click();
  await expect(omid.getByRole('heading', { name: 'گزارش شما ثبت شد' })).toBeVisible();
  await omid.keyboard.press('Escape');
  // The report is read straight from the database. The join turns the reported user's id into a
  // first name, which shows that the row points at نیکی. The connection is closed before the
  // comparison, so a failing one leaves nothing open.
  const sql = postgres(server.databaseUrl);
  const reports = await sql`
    select room_id, first_name, category, description
    from rooms.reports join identity.users on users.id = reported_user_id`;
  await sql.end();
  expect(reports).toEqual([
    { room_id: room.id, first_name: 'نیکی', category: 'ads', description: 'جزوه می‌فروشد' },
  ]);

  await button(page, 'مدیریت دسترسی نیکی کریمی').click();
  await page.getByLabel('محرومیت موقت').check();
  await page.getByLabel('مدت محرومیت').selectOption('یک روز');
  await button(page, 'تأیید و اعمال').click();
  // Checked twice: first while نیکی's page stands in the room and is moved out without any step
  // there, then after the room's address is opened again, which the ban must refuse.
  const isPutOut = async () => {
    await expect(niki).toHaveURL('/rooms');
    await expect(niki.getByText('شما از این اتاق حذف شده‌اید.')).toBeVisible();
  };
  await isPutOut();
  await niki.goto(`/rooms/${room.id}`);
  await isPutOut();
  await expect(member(page, 'نیکی')).toHaveCount(0);

  await button(omid, 'خروج از اتاق').click();
  await button(omid, 'ترک اتاق').click();
  await expect(omid).toHaveURL('/rooms');
  // امید had only put the session away with Escape. Leaving the room must end it too, so no button
  // to reopen it may remain.
  await expect(button(omid, 'بازکردن جلسه مطالعه')).toHaveCount(0);
  await page.reload();
  // Given a list, toHaveText also compares the number of rows, so one pattern means that سارا is
  // alone. The reload makes this the server's answer and not a leftover of the page.
  await expect(page.locator('participant-list').getByRole('listitem')).toHaveText([/سارا/]);
});

test('what is said while the live connection is on its way is not missed', async ({ page, browser }) => {
  // The room is public so that the other student can join by a plain request, without an invite
  // code.
  const room = await createRoom(page, await signUp(page), { isPublic: true });
  const other = await (await browser.newContext()).newPage();
  const { headers } = await signUp(other, 'امید');
  const post = (path: string, data: object) =>
    other.request.post(`/api/v1/rooms/${room.id}/${path}`, { headers, data });
  await post('join', {});

  // A gate for the live connection: its negotiate request waits on this promise until letThrough
  // is called. The promise runs its callback at once, so letThrough is already the real resolver
  // when the route is set up.
  let letThrough = () => {};
  const isLetThrough = new Promise<void>(resolve => (letThrough = resolve));
  await page.route('**/hubs/study-room/negotiate*', async route => {
    await isLetThrough;
    await route.continue();
  });
  const history = page.waitForResponse(/\/messages\?/);
  await page.goto(`/rooms/${room.id}`);
  await history;
  // Sent in the gap: the history has been delivered and the live connection is not yet open. The
  // message can reach the page only if the page catches up once it is connected.
  await post('messages', { presetId: 'general.hello' });
  letThrough();
  await button(page, 'گفتگوی اتاق، ۱ پیام خوانده‌نشده').click();
  await expect(page.getByRole('list', { name: 'پیام‌ها' })).toContainText('امید کریمی');
});

/** Studies for ten minutes in a room of their own. */
async function studyInRoom(page: Page) {
  await setTime(page, noon);
  const student = await signUp(page);
  const { id } = await createRoom(page, student);
  await page.goto(`/rooms/${id}`);
  // The server must have answered the start before time moves. Were the ten minutes to pass while
  // the request was under way, the session could begin after them and count too little.
  const opened = page.waitForResponse(reply => reply.url().endsWith('/study/sessions/start'));
  await button(page, 'شروع مطالعه در اتاق').click();
  await opened;
  await passMinutes(page, 10);
  // Hours and minutes are compared and the seconds left open, because real time runs on during the
  // test.
  await expect(page.getByRole('timer')).toContainText('۰۰:۱۰:');
  // The requests behind `studied` belong to the browser context and not to the tab, so it still
  // works after the page was closed or has crashed.
  return { address: `/rooms/${id}`, studied: () => studiedSeconds(page, student) };
}

test('the chat fits into a low window, whatever floats there', async ({ page }) => {
  await page.setViewportSize({ width: 820, height: 420 });
  const { id } = await createRoom(page, await signUp(page));
  await page.goto(`/rooms/${id}`);
  await button(page, 'شروع مطالعه در اتاق').click();
  // The session is started and put away first, so that it is still running beside the chat when
  // the chat opens in the low window.
  await expect(page.getByRole('timer')).toBeVisible();
  await page.keyboard.press('Escape');
  await button(page, 'گفتگوی اتاق').click();
  // A ratio of 1 asks for the whole button; one that is cut off at the window's edge fails.
  await expect(button(page, 'بستن گفتگو')).toBeInViewport({ ratio: 1 });
});

test('what a room says of its saved settings covers no invite code that is opened next', async ({ page }) => {
  await holdTimers(page, 5200); // the message stays
  const { id } = await createRoom(page, await signUp(page));
  await page.goto(`/rooms/${id}`);
  await button(page, 'تنظیمات اتاق').click();
  await button(page, 'ذخیره تغییرات').click();
  const message = page.locator('app-notification-toast').getByText('تغییرات ذخیره شد');
  await expect(message).toBeVisible();
  await button(page, 'دعوت').click();
  await button(page, 'ساخت کد دعوت').click();
  // A trial click makes the checks of a real one, among them that nothing else lies over the spot,
  // but does not press. The line after it shows that the message was still there; without it the
  // test would also pass once the message had gone.
  await page.getByRole('dialog').locator('.code b').click({ trial: true });
  await expect(message).toBeVisible();
});

test('study in a room begins at once while the live connection hangs, and counts for the room', async ({
  page,
}) => {
  await page.route('**/hubs/study-room/negotiate*', () => {}); // never answered
  // This gets through only if the start request goes out and the timer runs without a live
  // connection.
  const { address } = await studyInRoom(page);
  await button(page, 'خروج').click();
  // These five minutes come after leaving and must not count: the row has to say ten, not fifteen.
  await passMinutes(page, 5);
  await page.goto(address);
  await expect(member(page, 'سارا')).toContainText('۱۰ دقیقه');
});

test('what was studied before a tab was closed counts once', async ({ page, context }) => {
  const { address, studied } = await studyInRoom(page);
  const other = await context.newPage();
  await other.goto(address);
  await expect(member(other, 'سارا')).toBeVisible();
  // Time is added to the total when a session is closed. Zero therefore shows that opening the
  // room in a second tab did not close the session of the first.
  expect(await studied()).toBe(0); // the first tab is still at it
  await page.close();

  // With the first tab gone, the next page that opens has to find the abandoned session, close it
  // and say so.
  await other.goto('/home');
  await expect(other.getByText('جلسه‌ی قبلی بسته شد')).toBeVisible();
  const seconds = await studied();
  // Some real seconds come on top of the ten minutes, so the total is rounded down: 607 seconds
  // would still give 10.
  expect(Math.floor(seconds / 60)).toBe(10);
  await passMinutes(other, 5);
  await other.goto(address);
  await expect(member(other, 'سارا')).toContainText('۱۰ دقیقه');
  // Compared to the second, so closing the same session twice, or counting the five minutes after
  // it, would show.
  expect(await studied()).toBe(seconds);
});

test('what was studied before the browser crashed is stored', async ({ page, context }) => {
  const { studied } = await studyInRoom(page);
  // The wait is set up before the crash is ordered, or the event could be missed. A crash leaves
  // the page no moment to run code of its own, so the time must be recoverable from what was
  // stored earlier. CDP sessions exist in Chromium only.
  const crashed = page.waitForEvent('crash');
  const devTools = await context.newCDPSession(page);
  devTools.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  const next = await context.newPage();
  await next.goto('/home');
  await expect(next.getByText('جلسه‌ی قبلی بسته شد')).toBeVisible();
  expect(Math.floor((await studied()) / 60)).toBe(10);
});

test('who leaves a session without a network keeps its time', async ({ page, context }) => {
  const { studied } = await studyInRoom(page);
  await context.setOffline(true);
  await button(page, 'خروج').click();
  await expect(button(page, 'شروع مطالعه در اتاق')).toBeVisible();
  // Five minutes pass between leaving and the network's return. The session must end at the moment
  // of leaving: counted up to the moment the server hears of it, the total would be 15 instead of
  // 10.
  await passMinutes(page, 5);
  await context.setOffline(false);
  await expect(page.getByText('جلسه‌ی قبلی بسته شد')).toBeVisible();
  expect(Math.floor((await studied()) / 60)).toBe(10);
});

test('two students stay together when the server process of one of them is killed', async ({
  page,
  browser,
  server,
}) => {
  const second = await server.startAnother();
  const other = await (await browser.newContext({ baseURL: second.address })).newPage();
  for (const student of [page, other]) await setTime(student, noon);
  const [sara, omid] = [await signUp(page, 'سارا'), await signUp(other, 'امید')];
  const room = await createRoom(page, sara);
  await page.goto(`/rooms/${room.id}`);
  await button(page, 'دعوت').click();
  await button(page, 'ساخت کد دعوت').click();
  const code = await page.getByRole('dialog').locator('.code b').textContent();
  await page.keyboard.press('Escape');
  await followLink(other, code!, room);
  await expect(member(page, 'امید')).toContainText('آنلاین');

  for (const student of [page, other]) {
    const opened = student.waitForResponse(reply => reply.url().endsWith('/study/sessions/start'));
    await button(student, 'شروع مطالعه در اتاق').click();
    await opened;
    await passMinutes(student, 10);
    await expect(student.getByRole('timer')).toContainText('۰۰:۱۰:');
    await student.keyboard.press('Escape');
  }
  // From here on the process that امید's page was opened from is gone. Messages in both
  // directions, presence and the running session must all survive that.
  await second.kill();

  // Sends from one page and reads on the other. Both chats are closed again at the end, because
  // the next call begins by opening them. Name and message go into a regular expression as they
  // are, so they must not contain characters that have a meaning there.
  const say = async (from: Page, to: Page, name: string, message: string) => {
    await button(from, /^گفتگوی اتاق/).click();
    await button(from, `ارسال پیام: ${message}`).click();
    await button(from, 'بستن گفتگو').click();
    await button(to, /^گفتگوی اتاق/).click();
    await expect(to.getByRole('list', { name: 'پیام‌ها' })).toContainText(new RegExp(`${name}.*${message}`));
    await button(to, 'بستن گفتگو').click();
  };
  await say(page, other, 'سارا کریمی', 'من هم آمدم');
  await say(other, page, 'امید کریمی', 'من هم آمدم');
  for (const student of [page, other]) {
    await expect(member(student, 'سارا')).toContainText('آنلاین');
    await expect(member(student, 'امید')).toContainText('آنلاین');
  }

  await button(other, 'ادامه مطالعه').click();
  await button(other, 'خروج').click();
  const studied = async () => Math.floor((await studiedSeconds(other, omid)) / 60);
  // The session ends on the server a little after the click, so the total is polled. What it then
  // says, perhaps 12, becomes the measure: five minutes later the row must read «۱۲ دقیقه» and the
  // total must still be 12.
  await expect.poll(studied).toBeGreaterThanOrEqual(10); // and the minutes that this machine took for all that
  const minutes = await studied();
  await passMinutes(other, 5);
  await other.reload();
  await expect(member(other, 'امید')).toContainText(`${toPersianDigits(minutes)} دقیقه`);
  expect(await studied()).toBe(minutes);
});

test('a message that is chosen too early can still be chosen a moment later', async ({ page }) => {
  const room = await createRoom(page, await signUp(page));
  await page.goto(`/rooms/${room.id}`);
  await button(page, 'گفتگوی اتاق').click();
  const now = Date.now();
  await page.clock.setFixedTime(now); // the pause between two messages lasts until the time is set again
  await button(page, 'ارسال پیام: من هم آمدم').click();
  await button(page, 'همه پیام‌های آماده').click();
  // Another ready-made message, the last of the open tab, which is disabled as long as the pause
  // lasts.
  const message = page.getByRole('tabpanel').getByRole('button').last();
  await expect(message).toBeDisabled();
  // An ordinary click would wait until the button is enabled. The bare event arrives during the
  // pause, like a tap that comes too early.
  await message.dispatchEvent('click');
  await page.clock.setFixedTime(now + 60_000);
  await message.click();
  // Two, not three: the first message and the late click. The early one sent nothing and did not
  // block the button for good.
  await expect(page.getByRole('list', { name: 'پیام‌ها' }).locator('.bubble')).toHaveCount(2);
});

test('a room shuts nobody out', async ({ page, browser }) => {
  test.slow();
  const room = await createRoom(page, await signUp(page), { isPublic: true });
  const other = await (await browser.newContext()).newPage();
  const { headers } = await signUp(other, 'امید');
  await other.request.post(`/api/v1/rooms/${room.id}/join`, { headers, data: {} });

  await page.goto(`/rooms/${room.id}`);
  await expect(member(page, 'امید')).toBeVisible();
  expect(await findFaultsInThemes(page)).toEqual([]);
  // Each pair names a button that opens something and a button inside it, by which the test knows
  // that it is open or closed.
  for (const [name, content] of [
    ['دعوت', 'ساخت کد دعوت'],
    ['گزارش تخلف امید کریمی', 'تبلیغ یا فروش'],
    ['مدیریت دسترسی امید کریمی', 'تأیید و اعمال'],
    ['گفتگوی اتاق', 'ارسال پیام: من هم آمدم'],
    ['شروع مطالعه در اتاق', 'خروج'],
  ] as const) {
    await button(page, name).press('Enter');
    await expect(button(page, content)).toBeVisible();
    // The name stands on both sides so that a failure tells which of the dialogs it belongs to.
    expect([name, await findFaultsInThemes(page, 'dialog[open], [role=dialog]')]).toEqual([name, []]);
    await page.keyboard.press('Escape');
    // The next round starts only when this dialog is gone, or its button could be covered and its
    // faults counted twice.
    await expect(button(page, content)).toBeHidden();
  }
});
