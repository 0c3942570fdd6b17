/*
 * Sends notifications through the server's controls and follows them to the page: over the live
 * connection, into the toast and into the bell's panel. Recording has to begin before a page opens
 * its connection, and a notification that must arrive live is sent after `waitUntilConnected`. The
 * first test kills and restarts the file's own server; the second reads, deletes and marks what
 * has come.
 */
import { expect } from '@playwright/test';
import { controls } from './controls';
import { doubleTap } from './mouse';
import { waitUntilConnected, recordNotificationFrames } from './notification-frames';
import { test } from './own-server';
import { signUp } from './student';
import { holdTimers } from './time';

/** How long a toast is shown, in milliseconds. */
const TOAST = 5200;

test('news reaches every open tab, also after the server was away', async ({ page, context, server }) => {
  // Both tabs belong to one browser context, so signing up in the first serves the second too.
  const tabs = [page, await context.newPage()];
  const heard = tabs.map(recordNotificationFrames);
  const { phone } = await signUp(page);
  for (const tab of tabs) await tab.goto('/home');
  const connected = () => waitUntilConnected(...heard);
  const notify = async (title: string) => {
    await controls(page).notify(phone, { type: 'level.up', title });
    const arrived = () => heard.every(frames => frames.some(frame => frame.includes(title)));
    await expect.poll(arrived).toBe(true);
  };

  await connected();
  await notify('به سطح ۲ رسیدی');

  await server.end('SIGKILL');
  // Emptied by hand as well, so that the greeting of the old connection cannot pass for that of
  // the new one.
  for (const frames of heard) frames.length = 0;
  // Listening starts before the server does, because the tabs may ask for their lists as soon as
  // it answers.
  const lists = tabs.map(tab => tab.waitForResponse(/\/notifications\?/));
  await server.start();
  await connected();
  for (const list of await Promise.all(lists)) {
    expect(await list.json()).toMatchObject({ data: [{ title: 'به سطح ۲ رسیدی', isRead: false }] });
  }
  await notify('به سطح ۳ رسیدی');
});

test('what arrives shows as a toast, which leads on; the bell keeps the rest', async ({ page }) => {
  const heard = recordNotificationFrames(page);
  await holdTimers(page, TOAST);
  const { phone } = await signUp(page);
  await page.goto('/home');
  const { notify } = controls(page);
  const toast = page.locator('app-notification-toast');
  const panel = page.getByRole('dialog', { name: 'اعلان‌ها' });
  const bell = (label: string) => page.getByRole('button', { name: label, exact: true });

  // Sent without waiting for the connection, so no toast is expected of it; it is the one that
  // stays unread.
  await notify(phone, { type: 'study.reminder', title: 'وقت مطالعه است' });
  await waitUntilConnected(heard);
  await notify(phone, { type: 'level.up', title: 'به سطح ۲ رسیدی', actionUrl: '/activity' });
  await toast.getByText('به سطح ۲ رسیدی').click();
  await expect(page).toHaveURL('/activity');
  await expect(toast.getByRole('button')).toHaveCount(0);

  // One unread is left of two: following the toast has marked its notification as read.
  await bell('اعلان‌ها — ۱ خوانده‌نشده').click();
  await expect(panel.getByRole('listitem')).toHaveText([
    /به سطح ۲ رسیدی.*(همین الان|دقیقه پیش)/,
    /خوانده‌نشده: ?وقت مطالعه است/,
  ]);

  // A locator is resolved at each use, so after a deletion this is the button of the next row.
  const remove = panel.getByRole('listitem').first().getByRole('button', { name: 'حذف' });
  const refused = page.waitForResponse(reply => reply.status() === 403);
  // Matches the beginning of an id, eight hexadecimal digits and a dash, and so leaves `read-all`
  // alone. The refusal is given once; the next deletion reaches the server.
  const ofOne = /notifications\/[\da-f]{8}-/;
  await page.route(ofOne, route => route.fulfill({ status: 403, json: {} }), { times: 1 });
  await remove.press('Enter');
  // Two rows are there before the press as well, so the count means something after the refusal
  // alone.
  await refused;
  await expect(panel.getByRole('listitem')).toHaveCount(2);
  await doubleTap(remove); // the second press was not meant for the one that moves up
  await expect(panel.getByRole('listitem')).toHaveCount(1);

  const saved = page.waitForResponse(/notifications\/read-all$/);
  await panel.getByRole('button', { name: 'خواندن همه' }).click();
  await expect(panel.getByRole('button', { name: 'خواندن همه' })).toBeHidden();
  // A reload before the answer could cut the request off, and the bell would count unread ones
  // again.
  await saved;
  await page.mouse.click(640, 700);
  await expect(panel).toBeHidden();
  await page.reload();
  await expect(bell('اعلان‌ها')).toBeVisible();
});
