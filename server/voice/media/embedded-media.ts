import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { logError, type LogFormat, logFormat } from '../../core/log';
import type { MediaAddress } from './embedded/media-address';

export interface EmbeddedSettings extends MediaAddress {
  key: string;
  secret: string;
}

/** What the process is sent when it starts. */
export interface EmbeddedStart extends EmbeddedSettings {
  logFormat: LogFormat;
}

/** Only for what never starts: on a busy machine another try would take as long. */
const START_TIMEOUT_MS = 120_000;

/** The embedded media server, in a process of its own: neither its load nor a crash reaches requests. */
export class EmbeddedMedia {
  private isStopping = false;

  private constructor(
    private readonly child: ChildProcess,
    /** On loopback. */
    readonly port: number,
  ) {
    child.once('exit', (code, signal) => {
      if (!this.isStopping) logError('The embedded media server has died.', signal ?? `exit code ${code}`);
    });
  }

  static async start(settings: EmbeddedSettings): Promise<EmbeddedMedia> {
    const child = fork(join(import.meta.dirname, 'embedded/main.ts'), {
      execArgv: ['--import', 'tsx'],
      env: {}, // it needs none of our settings and secrets
    });
    child.on('error', () => child.kill());
    child.send({ ...settings, logFormat: logFormat() } satisfies EmbeddedStart);
    const patience = setTimeout(() => child.kill('SIGKILL'), START_TIMEOUT_MS);
    try {
      const port = await new Promise<number>((resolve, reject) => {
        child.once('message', port => resolve(port as number));
        child.once('exit', () => reject(new Error('The embedded media server did not start.')));
      });
      return new EmbeddedMedia(child, port);
    } finally {
      clearTimeout(patience);
    }
  }

  get isRunning(): boolean {
    return this.child.exitCode === null && this.child.signalCode === null;
  }

  async stop() {
    this.isStopping = true;
    if (this.isRunning && this.child.kill('SIGKILL')) await once(this.child, 'exit');
  }
}
