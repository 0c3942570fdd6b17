import { test as base } from '@playwright/test';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** A server that a test may change, end and start again. */
class OwnServer {
  private readonly folder = mkdtempSync(join(tmpdir(), 'own-server-'));
  private process?: ChildProcess;

  constructor(
    private readonly port: number,
    /** Another build may take its place while the server is down. */
    public clientFolder: string | undefined,
  ) {}

  get address() {
    return `http://127.0.0.1:${this.port}`;
  }

  async start() {
    const { port, folder, clientFolder } = this;
    const settings = { PORT: String(port), DATA_FOLDER: folder, DATABASE_URL: '', CONTROLS: 'on' };
    this.process = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
      env: { ...process.env, ...settings, ...(clientFolder && { CLIENT_FOLDER: clientFolder }) },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    for await (const text of this.process.stdout!) if (String(text).includes('Ready')) return;
    throw new Error('The server ended before it was ready.');
  }

  private get isRunning() {
    return !!this.process && this.process.exitCode === null && this.process.signalCode === null;
  }

  /** The tests of several files may share it, one of which ended it or gave it another build. */
  async standReady(clientFolder: string | undefined) {
    if (this.isRunning && this.clientFolder === clientFolder) return;
    await this.end();
    this.clientFolder = clientFolder;
    await this.start();
  }

  async end(signal: 'SIGTERM' | 'SIGKILL' = 'SIGTERM') {
    if (!this.process || !this.isRunning) return;
    const ended = once(this.process, 'exit');
    this.process.kill(signal);
    await ended;
  }

  async dispose() {
    await this.end();
    rmSync(this.folder, { recursive: true, force: true });
  }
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
  baseURL: async ({ server, clientFolder }, use) => {
    await server.standReady(clientFolder);
    await use(server.address);
  },
});

async function freePort(): Promise<number> {
  const probe = createServer().listen(0, '127.0.0.1');
  await once(probe, 'listening');
  const { port } = probe.address() as { port: number };
  probe.close();
  return port;
}
