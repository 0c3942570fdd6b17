// Builds the client: the app in few files, its version record, what each address needs first, the list of the
// service worker, and all of it compressed. Meanwhile the music is recorded. With --strict it fails when a budget is
// passed, else it only says so.
import { execFile, spawnSync } from 'node:child_process';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { promisify } from 'node:util';
import { checkBudget } from './budget';
import { buildInfo } from './build-info';
import { bundle } from './bundle';
import { compress } from './compress';
import type { Outputs } from './groups';
import { findFiles, readTable } from './screens';
import { writeQuestions } from './questions';
import { finishStartPage } from './start-page';
import { checkWorkerFiles } from './worker-files';

const OUTPUT = 'dist/client';
const TIME_LIMIT = 10 * 60_000; // a build that has crashed inside may never end by itself

function run(script: string, ...args: string[]) {
  const { status } = spawnSync(process.execPath, [`node_modules/@angular/${script}`, ...args], {
    // Problems are told on the error output. The other lists files that are bundled anew below.
    stdio: ['inherit', 'ignore', 'inherit'],
    timeout: TIME_LIMIT,
  });
  if (status !== 0) process.exit(status ?? 1);
}

console.log('Building the client …');
const music = promisify(execFile)(process.execPath, ['--import', 'tsx', 'server/music/record.ts']);
const info = buildInfo();
const buildInfoText = JSON.stringify(JSON.stringify(info));
run('cli/bin/ng.js', 'build', '--stats-json', '--define', `BUILD_INFO=${buildInfoText}`);
const { outputs } = JSON.parse(readFileSync(`${OUTPUT}/stats.json`, 'utf8')) as { outputs: Outputs };
rmSync(`${OUTPUT}/stats.json`);

const table = readTable('client/src/app/app.routes.ts');
const screens = findFiles(table, await bundle(OUTPUT, outputs, table));
writeQuestions(OUTPUT);
finishStartPage(OUTPUT, screens);
writeFileSync(`${OUTPUT}/version.json`, JSON.stringify(info));
checkWorkerFiles(OUTPUT, 'client/ngsw-config.json');
run('service-worker/ngsw-config.js', OUTPUT, 'client/ngsw-config.json');
await compress(OUTPUT);
await music;
if (!checkBudget(OUTPUT, screens) && process.argv.includes('--strict')) process.exit(1);
