import { defineConfig } from '@playwright/test';
import { readdirSync, readFileSync } from 'node:fs';
import { launchOptions } from './e2e/browser';

const { E2E_PORT: port = '4100', E2E_FOLDER: folder = 'test-results', PATIENCE: patience } = process.env;
/** In a run of all tests the machine is busy, which makes it slow and not wrong. Otherwise a wrong locator soon tells. */
const [longest, expected, action] = patience ? [600_000, 60_000, 0] : [120_000, 15_000, 30_000];
const address = `http://127.0.0.1:${port}`;
/** These run apart from the others: at each change between the two, a worker and its server would begin anew. */
const ownServers = readdirSync('e2e')
  .filter(name => name.endsWith('.test.ts'))
  .filter(name => /from '\.\/(own-server|gallery)'/.test(readFileSync(`e2e/${name}`, 'utf8')))
  .map(name => `**/${name}`);

export default defineConfig({
  testDir: 'e2e',
  outputDir: folder,
  fullyParallel: true, // or the longest file would hold up all others
  workers: '75%',
  timeout: longest,
  expect: { timeout: expected },
  reporter: 'list',
  use: {
    baseURL: address,
    actionTimeout: action,
    locale: 'fa-IR',
    timezoneId: 'Asia/Tehran',
    reducedMotion: 'reduce', // what moves has tests of its own, and costs all others their time
    serviceWorkers: 'block', // only the tests of the offline start want one
    launchOptions: await launchOptions(),
  },
  projects: [
    { name: 'own servers', testMatch: ownServers },
    { name: 'one server', testIgnore: ownServers },
  ],
  webServer: {
    command: 'node --import tsx e2e/shared-server.ts',
    env: { PORT: port, DATA_FOLDER: `${folder}/data`, DATABASE_URL: '', CONTROLS: 'on' },
    url: address,
    timeout: longest, // by default the server has a minute to start
  },
});
