/*
 * Brings about real start failures and checks that `describeStartFailure` tells each in a single
 * line, then that `openDatabase` refuses a database of the wrong encoding. The helpers clean up
 * through `onTestFinished`, so they have to be called while a test runs.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, inject, onTestFinished, test } from 'vitest';
import { connect, openDatabase } from './core/database';
import { migrate } from './core/migrations';
import { createDataFolder, keptSecret } from './operator-settings';
import { describeStartFailure } from './start-failure';
import { createDatabase } from './test/server';

/**
 * Port 0 lets the system pick a free one, which is returned. If listening fails, `once` rejects
 * with the server's error, and that is the failure the table below needs.
 */
const listen = async (host: string, port = 0) => {
  const server = createServer().listen(port, host);
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  return (server.address() as { port: number }).port;
};
/**
 * The folder's slashes have to be encoded for it to stand as the host in a URL.
 */
const socket = () => encodeURIComponent(inject('socketFolder'));

async function migrateAsStranger() {
  const [admin, name] = [connect({ socketFolder: inject('socketFolder') }), `stranger_${randomUUID()}`];
  await admin`create role ${admin(name)} login`;
  const sql = connect(`postgres://${name}@${socket()}/${await createDatabase()}`);
  // Registered before `migrate`, which is expected to throw. `admin` closes last because it still
  // has to drop the role.
  onTestFinished(async () => {
    await sql.end();
    await admin`drop role ${admin(name)}`;
    await admin.end();
  });
  await migrate(sql, ['app']);
}

/** Unlike all other failures with files it names none. */
const fullDisk = Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });

test.each([
  ['PORT 4000 is taken', async () => listen('127.0.0.1', await listen('127.0.0.1'))],
  ['HOST 203.0.113.1 is no address of this machine', () => listen('203.0.113.1')],
  ["DATA_FOLDER can't be used", async () => keptSecret('package.json/data')],
  ["DATA_FOLDER can't be used", async () => createDataFolder('/proc/no/folder')],
  ["DATA_FOLDER can't be used: ENOSPC", async () => Promise.reject(fullDisk)],
  ['The user of DATABASE_URL must own the database', migrateAsStranger],
])('whoever starts the server reads in one line: %s', async (sentence, fail) => {
  // Should `fail` succeed, `failure` is undefined and describing it throws, so the test can't pass
  // by accident.
  const failure: unknown = await fail().then(
    () => undefined,
    (error: unknown) => error,
  );
  const told = describeStartFailure(failure as Error, { host: '203.0.113.1', port: 4000 });
  expect(told).toContain(sentence);
  expect(told).not.toContain('\n');
});

test('a database that does not store text as UTF-8 is refused', async () => {
  const [admin, name] = [connect({ socketFolder: inject('socketFolder') }), `ascii_${randomUUID()}`];
  onTestFinished(() => admin.end());
  // Another encoding than the template's needs `template0`, and the C locale goes with any
  // encoding.
  await admin`
    create database ${admin(name)} encoding 'SQL_ASCII' locale 'C' locale_provider libc template template0`;
  await expect(openDatabase(`postgres://postgres@${socket()}/${name}`, '')).rejects.toThrow('SQL_ASCII');
});
