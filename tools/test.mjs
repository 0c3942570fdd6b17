// Runs all checks side by side, and prints what each says one after the other. With a word, only the tests of that
// subsystem, in a folder and on a port of their own: `npm run test:one rooms`.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync } from 'node:fs';
import { createServer } from 'node:net';
import { PassThrough } from 'node:stream';

const [subject] = process.argv.slice(2);
const build = { name: 'build', command: 'npm run build' };
const gallery = { name: 'gallery', command: 'ng build --configuration development,gallery' };

const ended = new Map();
const stages = subject ? await stagesOf(subject) : allStages();
for (const stage of stages) ended.set(stage, run(stage));
const failed = [];
for (const stage of stages) {
  console.log(`\n== ${stage.name}`);
  stage.output.pipe(process.stdout, { end: false });
  if (!(await ended.get(stage))) failed.push(stage.name);
}
if (failed.length) {
  console.log(`\nFailed: ${failed.join(', ')}`);
  process.exitCode = 1;
}

function allStages() {
  const server = { name: 'server', command: 'vitest run' };
  return [
    { name: 'lint', command: 'npm run lint' },
    server,
    ...olderPostgres().map(stage => ({ ...server, ...stage, after: [server] })),
    { name: 'client', command: 'ng test --no-watch' },
    build,
    gallery,
    {
      name: 'browser',
      command: 'playwright test',
      after: [build, gallery],
      settings: { E2E_PATIENCE: 'long' },
    },
  ];
}

/** Operators have what their system comes with: the oldest that Debian's packages have put here, if any. */
function olderPostgres() {
  const folder = '/usr/lib/postgresql';
  const versions = existsSync(folder) ? readdirSync(folder).map(Number) : [];
  const found = versions.filter(version => existsSync(`${folder}/${version}/bin/postgres`));
  return found
    .sort((one, other) => one - other)
    .slice(0, 1)
    .map(version => ({
      name: `server on PostgreSQL ${version}`,
      settings: { POSTGRES_PROGRAMS: `${folder}/${version}/bin` },
    }));
}

/** What has this word as a folder's name or at the start of a file's. */
async function stagesOf(word) {
  const pattern = new RegExp(`(^|/)${word}(/|[^/]*$)`);
  const testsIn = folder =>
    readdirSync(folder, { recursive: true })
      .filter(path => path.endsWith('.test.ts') && pattern.test(path))
      .map(path => `${folder}/${path}`);
  const server = [...testsIn('server'), ...testsIn('tools')];
  const client = testsIn('client/src/app');
  const browser = testsIn('e2e');
  const builds = browser.length ? [build, ...(word === 'gallery' ? [gallery] : [])] : [];
  const found = [
    server.length && { name: 'server', command: `vitest run ${server.join(' ')}` },
    client.length && {
      name: 'client',
      command: `ng test --no-watch ${client.map(path => `--include ${path}`).join(' ')}`,
    },
    ...builds,
    browser.length && {
      name: 'browser',
      command: `playwright test ${browser.join(' ')}`,
      after: builds,
      settings: { E2E_PORT: await freePort(), E2E_FOLDER: `test-results/${word}` },
    },
  ].filter(Boolean);
  if (found.length) return found;
  throw new Error(`No test lies in a folder "${word}" or has a name that begins with it.`);
}

/** Returns whether it has succeeded, once all that it needs has. */
async function run(stage) {
  stage.output = new PassThrough({ highWaterMark: 2 ** 30 }); // it need not stand still until its turn to be printed
  const ready = await Promise.all((stage.after ?? []).map(needed => ended.get(needed)));
  if (!ready.every(Boolean)) return false;
  const child = spawn(stage.command, {
    shell: true,
    env: { ...process.env, ...stage.settings, PATH: `node_modules/.bin:${process.env.PATH}` },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  for (const output of [child.stdout, child.stderr]) output.pipe(stage.output, { end: false });
  const [code] = await once(child, 'close');
  return code === 0;
}

async function freePort() {
  const probe = createServer().listen(0, '127.0.0.1');
  await once(probe, 'listening');
  const { port } = probe.address();
  probe.close();
  return port;
}
