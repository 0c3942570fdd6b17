// Measures the built app on a slow phone, with the browser's own throttling.
import { chromium } from '@playwright/test';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../e2e/browser.ts';

const { PORT = '4190', RUNS = '5' } = process.env;
const LINE = { latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000, offline: false };

export const budgets = JSON.parse(readFileSync('client/budgets.json', 'utf8'));

/**
 * Lets `visit` use a new phone several times, and holds the median of each figure that it returns against
 * `limitOf` its name.
 */
export async function measure(visit, limitOf) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT, DATA_FOLDER: folder, DATABASE_URL: '', CONTROLS: 'on' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await new Promise(ready => server.stdout.on('data', text => String(text).includes('Ready') && ready()));
  const browser = await chromium.launch({ executablePath: await findBrowser() });
  try {
    const visits = [];
    while (visits.length < Number(RUNS)) {
      const context = await browser.newContext({
        baseURL: `http://127.0.0.1:${PORT}`,
        viewport: { width: 390, height: 844 },
        hasTouch: true,
        isMobile: true,
        locale: 'fa-IR',
      });
      visits.push(await visit(await context.newPage()));
      await context.close();
    }
    report(visits, limitOf);
  } finally {
    await browser.close();
    server.kill();
    await once(server, 'exit');
    rmSync(folder, { recursive: true });
  }
}

/** From here on the processor is four times slower, and the line brings 1.6 Mbit/s after 150 ms. */
export async function slowDown(page) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', LINE);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  return devtools;
}

function report(visits, limitOf) {
  for (const name of Object.keys(visits[0])) {
    const values = visits.map(result => result[name]).sort((one, other) => one - other);
    const median = values[values.length >> 1];
    if (median > limitOf(name)) process.exitCode = 1;
    const all = values.map(Math.round).join(', ');
    console.log(`${name.padEnd(22)} ${median.toFixed().padStart(5)}  (at most ${limitOf(name)}; ${all})`);
  }
}
