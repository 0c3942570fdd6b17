// Measures the built app on a slow phone, with the browser's own throttling. Machines differ, so times are told as
// multiples of what an empty page with one font takes in the same run.
import { chromium, type Page } from '@playwright/test';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../e2e/browser';
import { findStartFiles } from './start-page';

const { PORT = '4190', RUNS = '5' } = process.env;
const LINE = { latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000, offline: false };

interface Figures {
  times: Record<string, number>;
  sizes?: Record<string, number>;
}

/** Lets `visit` use a new phone several times, and prints the median of each figure in its `times` and `sizes`. */
export async function measure(visit: (page: Page) => Promise<Figures>) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT, DATA_FOLDER: folder, DATABASE_URL: '', CONTROLS: 'on' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await new Promise<void>(ready =>
    server.stdout.on('data', text => String(text).includes('Ready') && ready()),
  );
  const emptyPage = await serveEmptyPage();
  const browser = await chromium.launch({ executablePath: await findBrowser() });
  try {
    const visits: Figures[] = [];
    const emptyTimes: number[] = [];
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
    await once(server, 'exit');
    rmSync(folder, { recursive: true });
  }
}

/** From here on the processor is four times slower, and the line brings 1.6 Mbit/s after 150 ms. */
export async function slowDown(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', LINE);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  return devtools;
}

async function serveEmptyPage() {
  const font = readFileSync(join('dist/client', findStartFiles('dist/client').font));
  const page = `<!doctype html><style>@font-face { font-family: f; src: url(font.woff2) } p { font-family: f }</style><p>سلام`;
  const server = createServer(({ url }, reply) => reply.end(url === '/font.woff2' ? font : page)).listen(0);
  await once(server, 'listening');
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: () => server.close(),
  };
}

async function timeEmptyPage(page: Page, address: string) {
  await slowDown(page);
  await page.goto(address);
  const time = await page.evaluate(async () => {
    await document.fonts.ready;
    await new Promise(requestAnimationFrame);
    return performance.now();
  });
  await page.close();
  return time;
}

function report(visits: Figures[], emptyTimes: number[]) {
  const emptyTime = median(emptyTimes);
  console.log(`An empty page with one font took ${emptyTime.toFixed()} ms. Times are multiples of that.`);
  print(
    visits.map(({ times }) => times),
    time => (time / emptyTime).toFixed(2),
  );
  print(
    visits.map(({ sizes = {} }) => sizes),
    size => size.toFixed(),
  );
}

/** Prints each figure's median, and behind it what every visit had. */
function print(visits: Record<string, number>[], format: (value: number) => string) {
  for (const name of Object.keys(visits[0]!)) {
    const values = visits.map(figures => figures[name]!);
    const all = values.map(format).join(', ');
    console.log(`${name.padEnd(22)} ${format(median(values)).padStart(6)}  (${all})`);
  }
}

const median = (values: number[]) => values.toSorted((one, other) => one - other)[values.length >> 1]!;
