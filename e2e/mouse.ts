import type { Locator, Page } from '@playwright/test';

/**
 * Presses this place once or several times, each beginning and ending at its own seconds. The browser takes these
 * times for real, however long a busy machine needs in between.
 */
export async function pressAt(page: Page, place: { x: number; y: number }, ...presses: [number, number][]) {
  const mouse = await page.context().newCDPSession(page);
  const now = Date.now() / 1000;
  for (const [index, times] of presses.entries()) {
    const press = { ...place, button: 'left', clickCount: index + 1 } as const;
    const [start, end] = times.map(seconds => now + seconds);
    await mouse.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...press, timestamp: start });
    await mouse.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...press, timestamp: end });
  }
  await mouse.detach();
}

/** The second press hits what stands there after the first. */
export async function doubleTap(target: Locator) {
  await target.click({ trial: true });
  const { x, y, width, height } = (await target.boundingBox())!;
  await pressAt(target.page(), { x: x + width / 2, y: y + height / 2 }, [0, 0.05], [0.15, 0.2]);
}
