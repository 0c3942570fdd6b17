import { expect, type Page } from '@playwright/test';
import { controls } from './controls';
import { test } from './own-server';
import { signUp } from './student';

/** Collects what comes over the page's live connection for news. */
function listen(page: Page) {
  const heard: string[] = [];
  page.on('websocket', socket => {
    if (!socket.url().includes('/hubs/notifications')) return;
    socket.on('framereceived', ({ payload }) => heard.push(String(payload)));
  });
  return heard;
}

/** Waits until the server has answered on each of these connections. */
const greeted = (...heard: string[][]) =>
  expect.poll(() => heard.every(frames => frames.includes('{}\x1e')), { timeout: 60_000 }).toBe(true);

test('news reaches every open tab, also after the server was away', async ({ page, context, server }) => {
  const tabs = [page, await context.newPage()];
  const heard = tabs.map(listen);
  const { phone } = await signUp(page);
  await tabs[1]!.goto('/home');
  const connected = () => greeted(...heard);
  const notify = async (title: string) => {
    await controls(page).notify(phone, { type: 'level.up', title });
    const arrived = () => heard.every(frames => frames.some(frame => frame.includes(title)));
    await expect.poll(arrived).toBe(true);
  };

  await connected();
  await notify('به سطح ۲ رسیدی');

  for (const frames of heard) frames.length = 0;
  const lists = tabs.map(tab => tab.waitForResponse(/\/notifications\?/));
  await server.end('SIGKILL');
  await server.start();
  await connected();
  for (const list of await Promise.all(lists)) {
    expect(await list.json()).toMatchObject({ data: [{ title: 'به سطح ۲ رسیدی', isRead: false }] });
  }
  await notify('به سطح ۳ رسیدی');
});

test('what arrives shows as a toast, which leads on; the bell keeps the rest', async ({ page }) => {
  const heard = listen(page);
  const { phone } = await signUp(page);
  const { notify } = controls(page);
  const toast = page.locator('app-notification-toast');
  const panel = page.getByRole('dialog', { name: 'اعلان‌ها' });
  const bell = (label: string) => page.getByRole('button', { name: label, exact: true });

  await notify(phone, { type: 'study.reminder', title: 'وقت مطالعه است' });
  await greeted(heard);
  await notify(phone, { type: 'level.up', title: 'به سطح ۲ رسیدی', actionUrl: '/activity' });
  await toast.getByText('به سطح ۲ رسیدی').click();
  await expect(page).toHaveURL('/activity');
  await expect(toast.getByRole('button')).toHaveCount(0);

  await bell('اعلان‌ها — ۱ خوانده‌نشده').click();
  await expect(panel.getByRole('listitem')).toHaveText([
    /به سطح ۲ رسیدی.*همین الان/,
    /خوانده‌نشده: ?وقت مطالعه است/,
  ]);

  const remove = panel.getByRole('listitem').first().getByRole('button', { name: 'حذف' });
  const refused = page.waitForResponse(reply => reply.status() === 403);
  await page.route('**/notifications/*-*', route => route.fulfill({ status: 403, json: {} }), { times: 1 });
  await remove.click();
  await refused;
  await expect(panel.getByRole('listitem')).toHaveCount(2);
  await remove.click();
  await expect(panel.getByRole('listitem')).toHaveCount(1);

  await panel.getByRole('button', { name: 'خواندن همه' }).click();
  await expect(panel.getByRole('button', { name: 'خواندن همه' })).toBeHidden();
  await page.mouse.click(640, 700);
  await expect(panel).toBeHidden();
  await page.reload();
  await expect(bell('اعلان‌ها')).toBeVisible();
});
