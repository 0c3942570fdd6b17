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

/**
 * Touches one after the other, as quickly as in a double tap unless other seconds are given, wherever they were before.
 * What a touch does may take its time: the browser is told when a finger would have come again.
 */
export async function touchInARow(targets: Locator[], meanwhile = () => Promise.resolve(), seconds = 0.2) {
  const places: { x: number; y: number }[] = [];
  for (const target of targets) {
    await target.tap({ trial: true });
    const { x, y, width, height } = (await target.boundingBox())!;
    places.push({ x: x + width / 2, y: y + height / 2 });
  }
  const finger = await targets[0]!.page().context().newCDPSession(targets[0]!.page());
  const now = Date.now() / 1000;
  for (const [index, place] of places.entries()) {
    if (index) await meanwhile();
    const timestamp = now + index * seconds;
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place], timestamp });
    await finger.send('Input.dispatchTouchEvent', {
      type: 'touchEnd',
      touchPoints: [],
      timestamp: timestamp + 0.05,
    });
  }
  await finger.detach();
}
