// Builds the client: the app, its version record, what each address needs first, and all of it compressed.
import { spawnSync } from 'node:child_process';
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { checkBudget } from './budget.mjs';
import { buildInfo } from './build-info.mjs';
import { compress } from './compress.mjs';
import { findScreens } from './screens.mjs';
import { finishStartPage } from './start-page.mjs';

const OUTPUT = 'dist/client';
const TIME_LIMIT = 10 * 60_000; // a build that has crashed inside may never end by itself

const info = buildInfo();
const define = `BUILD_INFO=${JSON.stringify(info)}`;
const ng = 'node_modules/@angular/cli/bin/ng.js';
const { status } = spawnSync(process.execPath, [ng, 'build', '--stats-json', '--define', define], {
  stdio: 'inherit',
  timeout: TIME_LIMIT,
  env: { ...process.env, NG_BUILD_OPTIMIZE_CHUNKS: '1' }, // or else the start takes a dozen small files
});
if (status !== 0) process.exit(status ?? 1);

const { outputs } = JSON.parse(readFileSync(`${OUTPUT}/stats.json`, 'utf8'));
renameSync(`${OUTPUT}/stats.json`, 'dist/stats.json');
writeFileSync(`${OUTPUT}/version.json`, JSON.stringify(info));
const screens = findScreens('client/src/app/app.routes.ts', outputs);
finishStartPage(OUTPUT, screens);
await compress(OUTPUT);
if (!checkBudget(OUTPUT, screens)) process.exit(1);
