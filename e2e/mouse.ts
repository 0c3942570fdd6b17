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

/** What knows double taps comes after the first screen, together with this. */
const waitUntilKnown = (page: Page) => page.locator('app-root-overlays').waitFor({ state: 'attached' });

/** The second press hits what stands there after the first. */
export async function doubleTap(target: Locator) {
  await waitUntilKnown(target.page());
  await target.click({ trial: true });
  const { x, y, width, height } = (await target.boundingBox())!;
  await pressAt(target.page(), { x: x + width / 2, y: y + height / 2 }, [0, 0.05], [0.15, 0.2]);
}

/**
 * Touches both as quickly as a double tap. What the first touch does may take its time: the browser is told when a
 * finger would have come again.
 */
export async function touchTwice(first: Locator, second = first, meanwhile = () => Promise.resolve()) {
  const page = first.page();
  await waitUntilKnown(page);
  const places: { x: number; y: number }[] = [];
  for (const target of [first, second]) {
    await target.tap({ trial: true });
    const { x, y, width, height } = (await target.boundingBox())!;
    places.push({ x: x + width / 2, y: y + height / 2 });
  }
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: typeof places, timestamp: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp });
  const now = Date.now() / 1000;
  await touch('touchStart', [places[0]!], now);
  await touch('touchEnd', [], now + 0.05);
  await meanwhile();
  await touch('touchStart', [places[1]!], now + 0.2);
  await touch('touchEnd', [], now + 0.25);
  await finger.detach();
}
