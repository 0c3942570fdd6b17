// Measures the built app on a slow phone, with the browser's own throttling. Machines differ, so times are told as
// multiples of what an empty page with one font takes in the same run.
import { chromium } from '@playwright/test';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../e2e/browser.ts';
import { findStartFiles } from './start-page.ts';

const { PORT = '4190', RUNS = '5' } = process.env;
/**
 * Throughput is in bytes per second: 200,000 times 8 bits are 1.6 Mbit/s. Latency is in
 * milliseconds.
 */
const LINE = { latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000, offline: false };

/** Lets `visit` use a new phone several times, and prints the median of each figure in its `times` and `sizes`. */
export async function measure(visit) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT, DATA_FOLDER: folder, DATABASE_URL: '', CONTROLS: 'on' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // The listener stays on after "Ready", which keeps the pipe drained while the server goes on
  // writing.
  await new Promise(ready => server.stdout.on('data', text => String(text).includes('Ready') && ready()));
  const emptyPage = await serveEmptyPage();
  const browser = await chromium.launch({ executablePath: await findBrowser() });
  try {
    const visits = [];
    const emptyTimes = [];
    // A new context for each round starts without cache or storage. The empty page is timed right
    // before each visit, so both meet the same state of the machine.
    while (visits.length < Number(RUNS)) {
      const context = await browser.newContext({
        baseURL: `http://127.0.0.1:${PORT}`,
        viewport: { width: 390, height: 844 },
        hasTouch: true,
        isMobile: true,
        locale: 'fa-IR',
      });
      emptyTimes.push(await timeEmptyPage(await context.newPage(), emptyPage.address));
      visits.push(await visit(await context.newPage()));
      await context.close();
    }
    report(visits, emptyTimes);
  } finally {
    await browser.close();
    emptyPage.close();
    server.kill();
    // The folder may go only once the server has exited, as it is the server's data folder until
    // then.
    await once(server, 'exit');
    rmSync(folder, { recursive: true });
  }
}

/** From here on the processor is four times slower, and the line brings 1.6 Mbit/s after 150 ms. */
export async function slowDown(page) {
  // The throttling holds for this page's session, so a visit runs at full speed until it calls
  // this with its own page. The session is returned for further commands.
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', LINE);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  return devtools;
}

async function serveEmptyPage() {
  const font = readFileSync(join('dist/client', findStartFiles('dist/client').font));
  const page = `<!doctype html><style>@font-face { font-family: f; src: url(font.woff2) } p { font-family: f }</style><p>سلام`;
  // Port 0 lets the system choose a free one, which can be read only after "listening". Any
  // address but the font's gets the page.
  const server = createServer(({ url }, reply) => reply.end(url === '/font.woff2' ? font : page)).listen(0);
  await once(server, 'listening');
  return { address: `http://127.0.0.1:${server.address().port}`, close: () => server.close() };
}

async function timeEmptyPage(page, address) {
  await slowDown(page);
  await page.goto(address);
  // The time ends one frame after the font is ready, and performance.now() counts from the start
  // of the navigation.
  const time = await page.evaluate(async () => {
    await document.fonts.ready;
    await new Promise(requestAnimationFrame);
    return performance.now();
  });
  await page.close();
  return time;
}

function report(visits, emptyTimes) {
  // The first visit decides which figures are printed, so the others must bring the same names.
  const [{ times, sizes = {} }] = visits;
  const emptyTime = median(emptyTimes);
  console.log(`An empty page with one font took ${emptyTime.toFixed()} ms. Times are multiples of that.`);
  // With an empty page at 300 ms, 900 ms print as 3.00. Sizes below don't depend on the machine's
  // speed and stay as they are.
  for (const name of Object.keys(times)) {
    print(
      name,
      visits.map(visit => visit.times[name] / emptyTime),
      2,
    );
  }
  for (const name of Object.keys(sizes))
    print(
      name,
      visits.map(visit => visit.sizes[name]),
      0,
    );
}

function print(name, values, digits) {
  const all = values.map(value => value.toFixed(digits)).join(', ');
  console.log(`${name.padEnd(22)} ${median(values).toFixed(digits).padStart(6)}  (${all})`);
}

/**
 * Sorts a copy, so that the printed list keeps the order of the visits. Of 5 values it takes index
 * 2, the middle; of 4 also index 2, the upper of the middle two.
 */
const median = values => [...values].sort((one, other) => one - other)[values.length >> 1];
