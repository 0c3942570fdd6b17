import { expect, type Page } from '@playwright/test';

/** Collects what comes over the page's live connection for notifications, as long as it is open. */
export function recordNotificationFrames(page: Page) {
  const heard: string[] = [];
  page.on('websocket', socket => {
    if (!socket.url().includes('/hubs/notifications')) return;
    socket.on('framereceived', ({ payload }) => heard.push(String(payload)));
    socket.on('close', () => (heard.length = 0));
  });
  return heard;
}

/** Waits until the server has answered on each of these connections: from then on no notification is missed. */
export const waitUntilConnected = (...heard: string[][]) =>
  expect.poll(() => heard.every(frames => frames.includes('{}\x1e')), { timeout: 60_000 }).toBe(true);
