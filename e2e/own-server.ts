import { test as base } from '@playwright/test';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { databaseAddressIn } from '../server/test/database-address';
import { freePort } from '../server/test/free-port';
import { copyEmptyData, serverFolder } from './server-files';

/** A server that a test may change, end and start again. */
class OwnServer {
  private process?: ChildProcess;
  private readonly guests: OwnServer[] = [];

  constructor(
    private readonly port: number,
    /** Another build may take its place while the server is down. */
    public clientFolder: string | undefined,
    private folder = newFolder(),
    /** Of another process, which holds the database. */
    private readonly sharedDatabase = '',
  ) {}

  get address() {
    return `http://127.0.0.1:${this.port}`;
  }

  get databaseUrl() {
    return databaseAddressIn(this.folder);
  }

  /**
   * A second process on the same data, for a test that ends it. Browsers reach it at `address`, and this one once it
   * is gone.
   */
  async startAnother() {
    const port = await freePort();
    const another = new OwnServer(port, this.clientFolder, this.folder, this.databaseUrl);
    this.guests.push(another);
    await another.start();
    const front = createServer(browser => leadToFirst(browser, [port, this.port])).listen(0, '127.0.0.1');
    front.unref();
    await once(front, 'listening');
    return {
      address: `http://127.0.0.1:${(front.address() as { port: number }).port}`,
      kill: () => another.end('SIGKILL'),
    };
  }

  async start() {
    const { port, folder, clientFolder, sharedDatabase } = this;
    const settings = {
      PORT: String(port),
      DATA_FOLDER: folder,
      DATABASE_URL: sharedDatabase,
      CONTROLS: 'on',
    };
    this.process = spawn(process.execPath, [`${serverFolder}/main.js`], {
      env: { ...process.env, ...settings, ...(clientFolder && { CLIENT_FOLDER: clientFolder }) },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    for await (const text of this.process.stdout!) if (String(text).includes('Ready')) return;
    throw new Error('The server ended before it was ready.');
  }

  private get isRunning() {
    return !!this.process && this.process.exitCode === null && this.process.signalCode === null;
  }

  /**
   * Several tests may share it, one of which ended it, gave it another build or changed its time. Then all begins
   * anew: what was stored at another time, such as when a job is due, would mislead the next test.
   */
  async standReady(clientFolder: string | undefined) {
    const isTimeReal = this.isRunning && (await this.isTimeReal());
    if (isTimeReal && this.clientFolder === clientFolder) return;
    await this.end();
    if (!isTimeReal) {
      this.dropData();
      this.folder = newFolder();
    }
    this.clientFolder = clientFolder;
    await this.start();
  }

  private async isTimeReal() {
    const reply = await fetch(`${this.address}/api/controls/clock`);
    const { data } = (await reply.json()) as { data: string };
    return Math.abs(Date.parse(data) - Date.now()) < 10_000;
  }

  async end(signal: 'SIGTERM' | 'SIGKILL' = 'SIGTERM') {
    await Promise.all(this.guests.splice(0).map(guest => guest.end('SIGKILL')));
    if (!this.process || !this.isRunning) return;
    const ended = once(this.process, 'exit');
    this.process.kill(signal);
    await ended;
  }

  async dispose() {
    await this.end();
    this.dropData();
  }

  private dropData() {
    rmSync(this.folder, { recursive: true, force: true });
  }
}

function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'own-server-'));
  copyEmptyData(folder);
  return folder;
}

/** Like the usual `test`, with a server for this file alone. */
export const test = base.extend<object, { server: OwnServer; clientFolder: string | undefined }>({
  /** Another build of the client than the usual one. */
  clientFolder: [undefined, { option: true, scope: 'worker' }],
  server: [
    async ({ clientFolder }, use) => {
      const server = new OwnServer(await freePort(), clientFolder);
      await use(server);
      await server.dispose();
    },
    { scope: 'worker' },
  ],
  baseURL: [
    async ({ server, clientFolder }, use) => {
      await server.standReady(clientFolder);
      await use(server.address);
    },
    { scope: 'test', timeout: 180_000 }, // a new database takes its time, which is not the test's
  ],
});

/** Connects a browser to the first of these ports that answers. */
function leadToFirst(browser: Socket, [port, ...others]: number[]) {
  const server = connect(port!, '127.0.0.1');
  let isConnected = false;
  server.on('connect', () => {
    isConnected = true;
    browser.pipe(server).pipe(browser);
  });
  server.on('error', () => {});
  server.on('close', () => {
    if (isConnected || !others.length) browser.destroy();
    else leadToFirst(browser, others);
  });
  browser.on('error', () => {});
  browser.on('close', () => server.destroy());
}
