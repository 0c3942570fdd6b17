// Measures a first visit on a slow phone, with the browser's own throttling, against the built app.
import { chromium } from '@playwright/test';
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../e2e/browser.ts';

/**
 * Odd, so that the sorted values have a true middle: 5 >> 1 is index 2, the third of five.
 */
const RUNS = 5;
const PORT = process.env.PORT ?? '4190';
const { firstVisit } = JSON.parse(readFileSync('client/budgets.json', 'utf8'));
/**
 * Latency is in milliseconds and throughput in bytes per second, so 200,000 is 1.6 megabits per
 * second.
 */
const phone = { latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000, offline: false };

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
  env: { ...process.env, PORT, DATA_FOLDER: folder, DATABASE_URL: '' },
  stdio: ['ignore', 'pipe', 'inherit'],
});
// Waits for the server to print that it is ready, which is why its output is piped.
await new Promise(ready => server.stdout.on('data', text => String(text).includes('Ready') && ready()));
const browser = await chromium.launch({ executablePath: await findBrowser() });

const visits = [];
// One visit at a time, so that they don't compete for the processor.
for (let run = 0; run < RUNS; run++) visits.push(await visit(process.argv[2] ?? '/'));
await browser.close();
server.kill();
// The folder is removed only once the server has ended, as it may write there until then.
await new Promise(ended => server.on('exit', ended));
rmSync(folder, { recursive: true });

let passed = true;
// The names in the budget must be keys of what visit returns: firstPaintMs, firstTapMs, kB or
// requests.
for (const [name, limit] of Object.entries(firstVisit)) {
  const values = visits.map(result => result[name]).sort((one, other) => one - other);
  const median = values[RUNS >> 1];
  // A median equal to its limit passes. One miss settles the result, yet the remaining lines are
  // still printed.
  passed &&= median <= limit;
  console.log(
    `${name.padEnd(14)} ${median.toFixed().padStart(5)}  (at most ${limit}; ${values.map(Math.round).join(', ')})`,
  );
}
process.exitCode = passed ? 0 : 1;

/** Opens an address for the first time and taps the first thing that can be tapped. */
async function visit(path) {
  // A new context has an empty cache, which makes each run a first visit.
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'fa-IR',
  });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', phone);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  let [requests, bytes] = [0, 0];
  devtools.on('Network.requestWillBeSent', () => requests++);
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));

  await page.goto(`http://127.0.0.1:${PORT}${path}`, { waitUntil: 'commit' });
  const place = await page.waitForFunction(firstControl, null, { polling: 'raf' });
  const { x, y } = await place.jsonValue();
  // Taken before the tap, so that whatever the tap loads isn't counted.
  const sent = { kB: bytes / 1000, requests };
  await page.touchscreen.tap(x, y);
  const times = await page.waitForFunction(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    const [input] = performance.getEntriesByType('first-input');
    // Both times count from the start of the navigation: a tap at 2100 ms answered in 80 gives
    // 2180.
    return paint && input && { firstPaintMs: paint.startTime, firstTapMs: input.startTime + input.duration };
  });
  const result = { ...(await times.jsonValue()), ...sent };
  await context.close();
  return result;
}

/** Runs in the page: where something of the app, and not of the splash, would take a tap. */
function firstControl() {
  for (const control of document.querySelectorAll(
    'app-root[ng-version] :is(a[href], button:enabled, input)',
  )) {
    const { x, y, width, height } = control.getBoundingClientRect();
    const middle = { x: x + width / 2, y: y + height / 2 };
    // The topmost element at the middle must be the control or inside it. Under a splash or
    // outside the viewport this fails, and a hidden control has no width.
    if (width && control.contains(document.elementFromPoint(middle.x, middle.y))) return middle;
  }
  // Null keeps waitForFunction polling.
  return null;
}
