import { defineConfig } from '@playwright/test';
import { findBrowser } from './e2e/browser';

const { E2E_PORT: port = '4100', E2E_FOLDER: folder = 'test-results' } = process.env;
const address = `http://127.0.0.1:${port}`;

export default defineConfig({
  testDir: 'e2e',
  outputDir: folder,
  fullyParallel: true, // or the longest file would hold up all others
  workers: '75%',
  timeout: 600_000, // a busy machine is slow, not wrong
  expect: { timeout: 60_000 },
  reporter: 'list',
  use: {
    baseURL: address,
    locale: 'fa-IR',
    timezoneId: 'Asia/Tehran',
    serviceWorkers: 'block', // only the tests of the offline start want one
    launchOptions: { executablePath: await findBrowser() },
  },
  webServer: {
    command: 'node --import tsx server/main.ts',
    env: { PORT: port, DATA_FOLDER: `${folder}/data`, DATABASE_URL: '', CONTROLS: 'on' },
    url: address,
  },
});
