import { expect, type Page } from '@playwright/test';
import { controls } from './controls';
import { test } from './own-server';
import { signUp } from './student';

/** Collects what comes over the page's live connections. */
function listen(page: Page) {
  const heard: string[] = [];
  page.on('websocket', socket => socket.on('framereceived', ({ payload }) => heard.push(String(payload))));
  return heard;
}

test('news reaches every tab at once, also after the server was away', async ({ page, context, server }) => {
  const tabs = [page, await context.newPage()];
  const heard = tabs.map(listen);
  const { phone } = await signUp(page);
  await tabs[1]!.goto('/home');
  const connected = () => expect.poll(() => heard.every(frames => frames.includes('{}\x1e'))).toBe(true);
  const notify = async (title: string) => {
    await controls(page).notify(phone, { type: 'level.up', title });
    const arrived = () => heard.every(frames => frames.some(frame => frame.includes(title)));
    await expect.poll(arrived, { timeout: 1000, intervals: [20] }).toBe(true);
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
