import { HubConnectionBuilder, LogLevel } from '@microsoft/signalr';
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inject, onTestFinished } from 'vitest';
import type { ResponseEnvelope } from '#contract/reply';
import { connect, type Sql } from '../core/database';
import { runDueJobs } from '../core/jobs';
import { AccessTokens } from '../core/tokens';
import { SmsOutbox } from '../identity/sms';
import { createServer } from '../server';

const tokenSecret = 'test';

/** Statements take as long as they take: the machine may be busy, and some tests hold locks. */
const NO_TIMEOUTS = {
  queue_timeout: 0,
  connection: { statement_timeout: 0, lock_timeout: 0, idle_in_transaction_session_timeout: 0 },
};

/** A database for one test. */
export async function createDatabase(): Promise<string> {
  const name = `test_${randomUUID()}`;
  const admin = connect({ socketFolder: inject('socketFolder') }, NO_TIMEOUTS);
  await admin`create database ${admin(name)} template template`;
  await admin.end();
  return name;
}

/**
 * A running server, on a new database or on one that it shares with another server, by the clock given or by one that
 * stands still.
 */
export async function startServer(
  database?: string,
  now = stillClock,
  controls = false,
  settings: Partial<Parameters<typeof createServer>[0]> = {},
  clientFolder?: string,
) {
  const address = { socketFolder: inject('socketFolder'), database: database ?? (await createDatabase()) };
  const sql = connect(address, NO_TIMEOUTS);
  const dataFolder = mkdtempSync(join(tmpdir(), 'test-files-'));
  const server = await createServer(
    { sql, tokenSecret, dataFolder, now, controls, ...settings },
    clientFolder,
  );
  const url = await server.listen();
  onTestFinished(async () => {
    await server.close();
    await sql.end();
    rmSync(dataFolder, { recursive: true });
  });
  const outbox = new SmsOutbox(dataFolder);
  const on = (id: string) => device(url, id);
  return {
    sql,
    address: url,
    close: () => server.close(),
    /** What is due by the clock given. */
    runDueJobs: () => runDueJobs(server.context),
    /** The text messages sent to a number, the latest last. */
    readSms: (phone: string) => outbox.read(phone),
    outbox: outbox.path,
    dataFolder,
    /** The same user, through this server. */
    on: ({ id }: { id: string }) => on(id),
    signUp: async (firstName?: string) => on(await addUser(sql, firstName)),
    send: <T>(method: string, path: string, options?: Options) => send<T>(url, method, path, options),
  };
}

let time = Math.floor(Date.now() / 60_000) * 60_000; // far from the next minute, when jobs may be due

/**
 * Stands still, so that nothing happens because a test takes long or runs at another hour. It only moves on by a
 * millisecond whenever somebody looks, which keeps things in their order. Servers on one database share it.
 */
const stillClock = () => new Date(time++);

async function addUser(sql: Sql, firstName = 'سارا'): Promise<string> {
  const user = { phone: randomUUID(), firstName, lastName: 'کریمی', passwordHash: '', status: 1 };
  const [{ id }] = await sql<[{ id: string }]>`insert into identity.users ${sql(user)} returning id`;
  return id;
}

/** The requests and hub connections of a signed-in user. */
export function device(address: string, id: string) {
  const token = new AccessTokens(tokenSecret).create({ userId: id, sessionId: '' });
  const headers = { authorization: `Bearer ${token}` };
  const request =
    (method: string) =>
    <T>(path: string, body?: object, key?: string) =>
      send<T>(address, method, path, {
        headers: { ...headers, ...(key && { 'idempotency-key': key }) },
        ...(body && { body }),
      });
  return {
    id,
    headers,
    get: request('GET'),
    post: request('POST'),
    put: request('PUT'),
    patch: request('PATCH'),
    delete: request('DELETE'),
    hub: (name: string, accessToken = token) =>
      new HubConnectionBuilder()
        .withUrl(`${address}/hubs/${name}`, { accessTokenFactory: () => accessToken })
        .withAutomaticReconnect([0, 100, 100])
        .configureLogging(LogLevel.None)
        .build(),
  };
}

interface Options {
  headers?: Record<string, string>;
  body?: object;
}

async function send<T>(address: string, method: string, path: string, { headers, body }: Options = {}) {
  const isForm = body instanceof FormData;
  const response = await fetch(`${address}/api/v1${path}`, {
    method,
    headers: { ...headers, ...(body && !isForm && { 'content-type': 'application/json' }) },
    ...(body && { body: isForm ? body : JSON.stringify(body) }),
  });
  const reply = (await response.json()) as ResponseEnvelope<T>;
  return { status: response.status, headers: response.headers, ...reply };
}
