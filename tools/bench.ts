// Measures a first visit on a slow phone.
import type { Page } from '@playwright/test';
import { measure, slowDown } from './slow-phone';

await measure(visit);

/** Opens an address for the first time and taps the first thing that can be tapped. */
async function visit(page: Page) {
  const devtools = await slowDown(page);
  let [requests, bytes] = [0, 0];
  devtools.on('Network.requestWillBeSent', () => requests++);
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));

  await page.goto(process.argv[2] ?? '/', { waitUntil: 'commit' });
  const place = await page.waitForFunction(firstControl, null, { polling: 'raf' });
  const { x, y } = (await place.jsonValue())!;
  const sizes = { kB: bytes / 1000, requests };
  await page.touchscreen.tap(x, y);
  const times = await page.waitForFunction(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    const [input] = performance.getEntriesByType('first-input') as PerformanceEventTiming[];
    return (
      paint && input && { 'first paint': paint.startTime, 'first tap': input.startTime + input.duration }
    );
  });
  return { times: (await times.jsonValue())!, sizes };
}

/** Runs in the page: where something of the app, and not of the splash, would take a tap. */
function firstControl() {
  for (const control of document.querySelectorAll(
    'app-root[ng-version] :is(a[href], button:enabled, input)',
  )) {
    const { x, y, width, height } = control.getBoundingClientRect();
    const middle = { x: x + width / 2, y: y + height / 2 };
    if (width && control.contains(document.elementFromPoint(middle.x, middle.y))) return middle;
  }
  return null;
}
