import { type Browser, expect, type Page } from '@playwright/test';
import type { RoomEditRequest, RoomSummary } from '#contract/rooms';
import type { TodayStats } from '#contract/study';
import { findAccessibilityFaults } from './accessibility';
import { test } from './own-server';
import { signUp } from './student';
import { noon, passMinutes, setTime } from './time';

test.use({ viewport: { width: 390, height: 844 } });

type Student = Awaited<ReturnType<typeof signUp>>;

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });
const member = (page: Page, name: string) =>
  page.locator('participant-list').getByRole('listitem').filter({ hasText: name });

async function createRoom(page: Page, { headers }: Student): Promise<RoomSummary> {
  const data: RoomEditRequest = {
    title: '📚 شب‌های کنکور',
    capacity: 10,
    isPublic: false,
    voiceEnabled: true,
    pttEnabled: false,
  };
  const reply = await page.request.post('/api/v1/rooms', { data, headers });
  return ((await reply.json()) as { data: RoomSummary }).data;
}

/** A student with a browser of their own, who has followed an invite link into the room. */
async function joinByLink(browser: Browser, name: string, code: string, room: RoomSummary): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await signUp(page, name);
  await page.goto(`/r/${code.toLowerCase()}`);
  await button(page, 'ورود به اتاق').click();
  await page.getByRole('link', { name: /شب‌های کنکور/ }).click();
  await expect(page).toHaveURL(`/rooms/${room.id}`);
  return page;
}

test('three students meet in a private room, study, talk, and go their ways', async ({ page, browser }) => {
  const room = await createRoom(page, await signUp(page, 'سارا'));
  await page.goto(`/rooms/${room.id}`);
  await button(page, 'دعوت').click();
  await button(page, 'ساخت کد دعوت').click();
  const code = await page.getByRole('dialog').locator('.code b').textContent();
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Escape');

  const omid = await joinByLink(browser, 'امید', code!, room);
  const niki = await joinByLink(browser, 'نیکی', code!, room);
  await expect(member(page, 'امید')).toContainText('آنلاین');
  await expect(member(page, 'نیکی')).toContainText('آنلاین');
  expect(await findAccessibilityFaults(page)).toEqual([]);

  // Side by side, also from another screen.
  for (const student of [page, omid]) await button(student, 'شروع مطالعه در اتاق').click();
  const session = (student: Page) => student.getByRole('dialog', { name: 'جلسه مطالعه در اتاق' });
  await expect(session(page).getByRole('listitem')).toContainText([/سارا.*شما/, /امید/, /نیکی/]);
  await expect(session(omid).getByRole('listitem')).toContainText([/سارا/, /امید.*شما/, /نیکی/]);
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Escape');
  await page.getByRole('link', { name: 'خانه', exact: true }).click();
  await expect(page).toHaveURL('/home');
  await button(page, 'بازکردن جلسه مطالعه').click();
  await expect(session(page).getByRole('timer')).toBeVisible();
  await page.keyboard.press('Escape');
  const history = page.waitForResponse(/\/messages\?/);
  await page.goBack();
  await history;

  await omid.keyboard.press('Escape');
  await button(omid, /^گفتگوی اتاق/).click();
  await button(omid, 'ارسال پیام: من هم آمدم').click();
  await button(page, 'گفتگوی اتاق، ۱ پیام خوانده‌نشده').click();
  await expect(page.getByRole('list', { name: 'پیام‌ها' })).toContainText(/امید کریمی.*من هم آمدم/);
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Escape');

  await button(page, 'مدیریت دسترسی نیکی کریمی').click();
  await page.getByLabel('محرومیت موقت').check();
  await page.getByLabel('مدت محرومیت').selectOption('یک روز');
  expect(await findAccessibilityFaults(page)).toEqual([]);
  await button(page, 'تأیید و اعمال').click();
  const isPutOut = async () => {
    await expect(niki).toHaveURL('/rooms');
    await expect(niki.getByText('شما از این اتاق حذف شده‌اید.')).toBeVisible();
  };
  await isPutOut();
  await niki.goto(`/rooms/${room.id}`);
  await isPutOut();
  await expect(member(page, 'نیکی')).toHaveCount(0);

  await button(omid, 'بستن گفتگو').click();
  await button(omid, 'خروج از اتاق').click();
  await button(omid, 'ترک اتاق').click();
  await expect(omid).toHaveURL('/rooms');
  await expect(button(omid, 'بازکردن جلسه مطالعه')).toHaveCount(0);
  await page.reload();
  await expect(page.locator('participant-list').getByRole('listitem')).toHaveText([/سارا/]);
});

/** Studies for ten minutes in a room of their own. */
async function studyInRoom(page: Page) {
  await setTime(page, noon);
  const student = await signUp(page);
  const { id } = await createRoom(page, student);
  await page.goto(`/rooms/${id}`);
  const opened = page.waitForResponse(reply => reply.url().endsWith('/study/sessions/start'));
  await button(page, 'شروع مطالعه در اتاق').click();
  await opened;
  await passMinutes(page, 10);
  await expect(page.getByRole('timer')).toContainText('۰۰:۱۰:');
  const { request } = page.context();
  const studiedSeconds = async () => {
    const reply = await request.get('/api/v1/study/stats/today', { headers: student.headers });
    return ((await reply.json()) as { data: TodayStats }).data.todaySeconds;
  };
  return { address: `/rooms/${id}`, studiedSeconds };
}

test('what was studied before a tab was closed counts once', async ({ page, context }) => {
  const { address, studiedSeconds } = await studyInRoom(page);
  const other = await context.newPage();
  await other.goto(address);
  await expect(member(other, 'سارا')).toBeVisible();
  expect(await studiedSeconds()).toBe(0); // the first tab is still at it
  await page.close();

  await other.goto('/home');
  await expect(other.getByText('جلسه‌ی قبلی بسته شد')).toBeVisible();
  const studied = await studiedSeconds();
  expect(Math.floor(studied / 60)).toBe(10);
  await passMinutes(other, 5);
  await other.goto(address);
  await expect(member(other, 'سارا')).toContainText('۱۰ دقیقه');
  expect(await studiedSeconds()).toBe(studied);
});

test('who leaves a session without a network keeps its time', async ({ page, context }) => {
  const { studiedSeconds } = await studyInRoom(page);
  await context.setOffline(true);
  await button(page, 'خروج').click();
  await expect(button(page, 'شروع مطالعه در اتاق')).toBeVisible();
  await passMinutes(page, 5);
  await context.setOffline(false);
  await expect(page.getByText('جلسه‌ی قبلی بسته شد')).toBeVisible();
  expect(Math.floor((await studiedSeconds()) / 60)).toBe(10);
});
