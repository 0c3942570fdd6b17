import { createHmac } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { connect } from 'node:net';
import { type Duplex, pipeline } from 'node:stream';
import type { Sql } from '../../core/database';
import { logError } from '../../core/log';
import { Refusal } from '../../core/refusal';
import { refuseUpgrade } from '../../core/upgrades';
import { EmbeddedMedia } from './embedded-media';
import type { MediaAddress } from './embedded/media-address';
import { type MediaAccess, MediaService } from './media-service';

/** Where the sound of calls goes. */
export interface Media {
  /** Refuses when there is no media server. `url` is for browsers. */
  open(): Promise<{ service: MediaService; url: string }>;
  /** Without starting one for it. */
  running(): Promise<MediaService | undefined>;
  /** Ends a server of ours; the next call starts another. */
  stop?(): Promise<unknown>;
  close(): Promise<unknown>;
  /** Of the embedded server, where browsers reach it through us. */
  port?(): Promise<number | undefined>;
}

const unavailable = () =>
  new Refusal(503, 'Voice.Sfu.Unavailable', 'سرویس صدا در دسترس نیست. کمی بعد دوباره تلاش کنید.');

export const noMedia: Media = {
  open: async () => {
    throw new Refusal(503, 'Voice.Sfu.NotConfigured', 'سرویس صدا در این سرور راه‌اندازی نشده است.');
  },
  running: async () => undefined,
  close: async () => {},
};

/** A media server of its own, at the address given. */
export function outsideMedia(access: MediaAccess): Media {
  const service = new MediaService(access);
  return {
    open: async () => ({ service, url: access.url }),
    running: async () => service,
    close: async () => {},
  };
}

/** Any number that no other lock has. */
const LOCK = 7302;
const KEY = 'embedded';

/**
 * One embedded server for all processes that share a database, started with the first call. Whichever process holds
 * the lock runs it; the database frees the lock when that process dies, and the next call finds another.
 */
export class SharedMedia implements Media {
  private lock?: Awaited<ReturnType<Sql['reserve']>>;
  private server?: EmbeddedMedia;
  private finding?: Promise<number | undefined>;
  private isClosed = false;
  private readonly secret: string;

  constructor(
    private readonly sql: Sql,
    tokenSecret: string,
    private readonly mediaAddress: MediaAddress,
  ) {
    this.secret = createHmac('sha256', tokenSecret).update('media').digest('base64url');
  }

  async open() {
    const port = await this.port();
    if (!port) throw unavailable();
    return { service: this.serviceAt(port), url: '/' };
  }

  async running() {
    const port = this.server?.isRunning ? this.server.port : await this.findElsewhere();
    return port ? this.serviceAt(port) : undefined;
  }

  port(): Promise<number | undefined> {
    this.finding ??= this.find()
      .catch((error: unknown) => {
        if (!this.isClosed) logError('Calls have no media server.', error);
        return undefined;
      })
      .finally(() => delete this.finding);
    return this.finding;
  }

  async stop() {
    await this.finding;
    await this.server?.stop();
  }

  async close() {
    this.isClosed = true;
    await this.stop();
    await this.release();
  }

  private serviceAt(port: number) {
    return new MediaService({ url: `http://127.0.0.1:${port}`, key: KEY, secret: this.secret });
  }

  private async find(): Promise<number | undefined> {
    if (this.isClosed) return undefined;
    // A connection that was lost took the lock along, so it is asked for each time.
    this.lock ??= await this.sql.reserve();
    const [{ isOurs }] = await this.lock<[{ isOurs: boolean }]>`
      select pg_try_advisory_lock(${LOCK}) as is_ours`;
    if (!isOurs) {
      await this.server?.stop();
      delete this.server;
      await this.release();
      return this.findElsewhere();
    }
    if (!this.server?.isRunning) {
      this.server = await EmbeddedMedia.start({ ...this.mediaAddress, key: KEY, secret: this.secret });
      await this.sql`
        insert into voice.embedded_media (port) values (${this.server.port})
        on conflict (is_only) do update set port = excluded.port`;
    }
    return this.server.port;
  }

  private async findElsewhere(): Promise<number | undefined> {
    const [place] = await this.sql<[{ port: number }?]>`select port from voice.embedded_media`;
    return place?.port;
  }

  private async release() {
    const { lock } = this;
    delete this.lock;
    if (lock) await lock`select pg_advisory_unlock_all()`.catch(() => {});
    lock?.release();
  }
}

/** Leads a browser's connection on to the embedded server. */
export async function relay(media: Media, { url, headers }: IncomingMessage, socket: Duplex, head: Buffer) {
  const port = await media.port?.();
  if (socket.destroyed) return;
  if (!port) return refuseUpgrade(socket, '503 Service Unavailable');
  const server = connect({ host: '127.0.0.1', port, noDelay: true });
  const lines = Object.entries(headers).map(([name, value]) => `${name}: ${String(value)}\r\n`);
  server.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`);
  server.write(head);
  pipeline(socket, server, socket, () => socket.destroy());
}
