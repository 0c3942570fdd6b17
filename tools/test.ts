// Runs all checks side by side, and prints what each says one after the other. With a word, only the tests of that
// subsystem, in a folder and on a port of their own: `npm run test:one rooms`.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { PassThrough } from 'node:stream';
import { freePort } from '../server/test/free-port';

interface Stage {
  name: string;
  command: string;
  settings?: Record<string, string>;
  /** What has to succeed before. */
  after?: Stage[];
}

const [subject] = process.argv.slice(2);
/** With all of them at once the machine is slow, which is no fault. */
const settings = subject ? {} : { PATIENCE: 'long' };
const build: Stage = { name: 'build', command: 'npm run build' };
const gallery: Stage = { name: 'gallery', command: 'ng build --configuration development,gallery' };

const runs = new Map<Stage, ReturnType<typeof run>>();
for (const stage of subject ? await stagesOf(subject) : allStages()) runs.set(stage, run(stage));
const failed = new Map<string, string>();
for (const [{ name }, { output, succeeded }] of runs) {
  console.log(`\n== ${name}`);
  let end = '';
  for await (const text of output.setEncoding('utf8') as AsyncIterable<string>) {
    process.stdout.write(text);
    end = (end + text).slice(-6000);
  }
  if (!(await succeeded)) failed.set(name, end);
}
if (failed.size) {
  console.log(`\nFailed: ${[...failed.keys()].join(', ')}`);
  // In a long log others were printed since, and often only its last page is read.
  if (!subject) for (const [name, end] of failed) if (end) console.log(`\n== The end of ${name}\n${end}`);
  process.exitCode = 1;
}

function allStages(): Stage[] {
  const server: Stage = { name: 'server', command: 'vitest run' };
  const strictBuild: Stage = { name: 'build', command: 'npm run build -- --strict' };
  return [
    { name: 'lint', command: 'npm run lint' },
    server,
    ...olderPostgres().map(stage => ({ ...server, ...stage, after: [server] })),
    { name: 'client', command: 'ng test --no-watch' },
    strictBuild,
    gallery,
    {
      name: 'browser',
      command: 'playwright test',
      after: [strictBuild, gallery],
    },
  ];
}

/**
 * Operators have what their system comes with: the oldest that Debian's packages have put here, if any, together with
 * the newest Node.js, if NEWEST_NODE names one.
 */
function olderPostgres() {
  const node = process.env['NEWEST_NODE'] || process.execPath;
  const folder = '/usr/lib/postgresql';
  const versions = existsSync(folder) ? readdirSync(folder).map(Number) : [];
  const found = versions.filter(version => existsSync(`${folder}/${version}/bin/postgres`));
  return found
    .sort((one, other) => one - other)
    .slice(0, 1)
    .map(version => ({
      name: `server on PostgreSQL ${version}`,
      command: `${node} --version && ${node} node_modules/vitest/vitest.mjs run`,
      settings: { POSTGRES_PROGRAMS: `${folder}/${version}/bin` },
    }));
}

/** What has this word as a folder's name or at the start of a file's. */
async function stagesOf(word: string): Promise<Stage[]> {
  const pattern = new RegExp(`(^|/)${word}(/|[^/]*$)`);
  const testsIn = (folder: string) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter(path => path.endsWith('.test.ts') && pattern.test(path))
      .map(path => `${folder}/${path}`);
  const server = [...testsIn('server'), ...testsIn('tools')];
  const client = testsIn('client/src/app');
  const browser = testsIn('e2e');
  const needsGallery = browser.some(path => readFileSync(path, 'utf8').includes("from './gallery'"));
  const builds = browser.length ? [build, ...(needsGallery ? [gallery] : [])] : [];
  const found: Stage[] = [];
  if (server.length) found.push({ name: 'server', command: `vitest run ${server.join(' ')}` });
  if (client.length) {
    const command = `ng test --no-watch ${client.map(path => `--include ${path}`).join(' ')}`;
    found.push({ name: 'client', command });
  }
  if (browser.length) {
    found.push(...builds, {
      name: 'browser',
      command: `playwright test ${browser.join(' ')}`,
      after: builds,
      settings: { E2E_PORT: String(await freePort()), E2E_FOLDER: `test-results/${word}` },
    });
  }
  if (found.length) return found;
  throw new Error(`No test lies in a folder "${word}" or has a name that begins with it.`);
}

function run(stage: Stage) {
  const output = new PassThrough({ highWaterMark: 2 ** 30 }); // it need not stand still until its turn to be printed
  return { output, succeeded: succeeds(stage, output).finally(() => output.end()) };
}

/** Runs the stage once all that it needs has succeeded. */
async function succeeds(stage: Stage, output: PassThrough) {
  const needed = await Promise.all((stage.after ?? []).map(async earlier => runs.get(earlier)?.succeeded));
  if (!needed.every(Boolean)) return false;
  const child = spawn(stage.command, {
    shell: true,
    env: { ...process.env, ...settings, ...stage.settings, PATH: `node_modules/.bin:${process.env['PATH']}` },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  for (const source of [child.stdout, child.stderr]) source.pipe(output, { end: false });
  const [code] = (await once(child, 'close')) as [number | null];
  return code === 0;
}
