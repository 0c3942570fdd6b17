import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { expect, inject, onTestFinished, test, vi } from 'vitest';
import type { AppConfig } from '#contract/app';
import { createDatabase, startServer } from '../test/server';
import { connect } from './database';
import { migrate, whenMigrated } from './migrations';
import { publisher } from './events';
import { AccessTokens } from './tokens';

test('what happened while the database was away is known once it is back', async () => {
  const database = await createDatabase();
  const address = { socketFolder: inject('socketFolder'), database };
  const [admin, inside] = [connect({ ...address, database: 'postgres' }), connect(address)];
  onTestFinished(async () => void (await Promise.all([admin.end(), inside.end()])));
  const [{ pid }] = await inside<[{ pid: number }]>`select pg_backend_pid() as pid`;

  const { signUp, on, send } = await startServer(database);
  const { id } = await signUp();
  const [session] = await inside<[{ id: string }]>`
    insert into identity.sessions (user_id, token_hash, expires_at)
    values (${id}, '', now() + interval '1 day') returning id`;
  const token = new AccessTokens('test').create({ userId: id, sessionId: session.id });
  const me = () => send('GET', '/identity/me', { headers: { authorization: `Bearer ${token}` } });
  const hub = on({ id }).hub('notifications');
  const reconnected = vi.fn();
  hub.onreconnected(reconnected);
  await hub.start();
  expect(await me()).toMatchObject({ status: 200 });
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());

  // Nobody gets in any more, and all others than the test are thrown out.
  await admin.unsafe(`alter database "${database}" allow_connections false`);
  await admin`
    select pg_terminate_backend(pid) from pg_stat_activity where datname = ${database} and pid <> ${pid}`;
  await inside`update app.config set registration_open = false`;
  await inside`delete from identity.sessions`;
  await publisher<{ Changed: [] }>('notifications')(inside, id, 'Changed');
  // It comes back, but not all of it at once.
  await inside`alter table app.config rename to config_away`;
  await inside`alter table revocations rename to revocations_away`;
  await admin.unsafe(`alter database "${database}" allow_connections true`);
  const complaints = (channel: string) => log.mock.calls.filter(([text]) => String(text).includes(channel));
  await expect.poll(() => complaints('app_config')).not.toHaveLength(0);
  await expect.poll(() => complaints('revocations')).not.toHaveLength(0);
  await inside`alter table app.config_away rename to config`;
  await inside`alter table revocations_away rename to revocations`;

  const config = async () => (await send<AppConfig>('GET', '/app/config')).data;
  await expect.poll(config).toMatchObject({ registrationOpen: false });
  await expect.poll(me).toMatchObject({ status: 401 });
  await expect.poll(() => reconnected).toHaveBeenCalled();
  await hub.stop();
});

test('transactions that wait for each other are both done, one after the other', async () => {
  const sql = connect({ socketFolder: inject('socketFolder'), database: await createDatabase() });
  onTestFinished(() => sql.end());
  await sql`create table counts (id int primary key, count int)`;
  await sql`insert into counts values (1, 0), (2, 0)`;
  let entered = 0;
  let meet = () => {};
  const met = new Promise<void>(done => (meet = done));
  const count = (...ids: [number, number]) =>
    sql.begin(async tx => {
      await tx`update counts set count = count + 1 where id = ${ids[0]}`;
      if (++entered === 2) meet();
      await met;
      await tx`update counts set count = count + 1 where id = ${ids[1]}`;
    });
  await Promise.all([count(1, 2), count(2, 1)]);
  expect(entered).toBe(3);
  expect(await sql`select count from counts`).toEqual([{ count: 2 }, { count: 2 }]);
});

test('a .sql file that fails is named, and runs once it is mended', async () => {
  const sql = connect({ socketFolder: inject('socketFolder'), database: await createDatabase() });
  onTestFinished(() => sql.end());
  const path = mkdtempSync(join(tmpdir(), 'migrations-'));
  onTestFinished(() => rmSync(path, { recursive: true }));
  const folder = relative('server', path);
  const write = (text: string) => writeFileSync(join(path, '001-notes.sql'), text);

  write(''); // as an editor makes it
  await migrate(sql, [folder]);
  const upgraded = vi.fn();
  onTestFinished(await whenMigrated(sql, upgraded));
  write('create table notes (title txt)');
  await expect(migrate(sql, [folder])).rejects.toThrow('001-notes.sql failed: type "txt" does not exist');
  expect(upgraded).not.toHaveBeenCalled();
  write('create table notes (title text)');
  await migrate(sql, [folder]);
  await expect.poll(() => upgraded).toHaveBeenCalledOnce(); // in the server that still runs the version before
  await migrate(sql, [folder]);
  expect(await sql`select title from notes`).toHaveLength(0);

  write('create table notes (title text, body text)');
  await expect(migrate(sql, [folder])).rejects.toThrow('001-notes.sql is not what it was when it ran');
  await sql`update migrations set checksum = null`; // it ran before checksums were kept
  await migrate(sql, [folder]);
  await migrate(sql, [folder]);
});

test('a file that ran under another number does not run again', async () => {
  const sql = connect({ socketFolder: inject('socketFolder'), database: await createDatabase() });
  onTestFinished(() => sql.end());
  const [before, now] = ['study/007-known-by-id.sql', 'study/008-known-by-id.sql'];
  await sql`update migrations set file = ${before} where file = ${now}`;
  await migrate(sql, ['study']);
  const { count } =
    await sql`select from migrations where file in (${before}, ${now}) and checksum is not null`;
  expect(count).toBe(2);
});

test('a user named like a schema finds the same tables at each start', async () => {
  const sql = connect({ socketFolder: inject('socketFolder'), database: await createDatabase() });
  onTestFinished(() => sql.end());
  await sql`create schema postgres`; // as the test's user is called
  await migrate(sql, ['app']);
  expect(await sql`select from public.migrations`).not.toHaveLength(0);
  expect(await sql`select from pg_tables where schemaname = 'postgres'`).toHaveLength(0);
});
