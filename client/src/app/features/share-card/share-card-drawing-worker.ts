/*
 * Sends drawing jobs to one worker and pairs each reply with the promise that waits for it, by a
 * running id. The first draw starts the worker and later ones reuse it. An error event or a failed
 * post ends it for good and rejects all waiting jobs, whereas a failure reply rejects just its own
 * job.
 */
import { inject, Injectable, InjectionToken } from '@angular/core';
import { CanvasFontsNotReadyError } from '#app/shared/canvas/share-font-loader';
import type { ShareCardAssets } from './share-card-blocks';
import type { ShareCardData, ShareCardVariant } from './share-card-layout';
import type { ShareCardJob, ShareCardReply } from './workers/share-card-job';

export class ShareCardWorkerError extends Error {
  override readonly name = 'ShareCardWorkerError';
}

/** Null where the browser lacks what the worker needs. */
export const SHARE_CARD_WORKER_FACTORY = new InjectionToken<(() => Worker) | null>(
  'SHARE_CARD_WORKER_FACTORY',
  {
    providedIn: 'root',
    factory: () =>
      typeof Worker === 'undefined' ||
      typeof OffscreenCanvas === 'undefined' ||
      typeof createImageBitmap === 'undefined'
        ? null
        : () => new Worker(new URL('./workers/share-card-worker', import.meta.url), { type: 'module' }),
  },
);

interface PendingJob {
  resolve(card: Blob): void;
  reject(error: Error): void;
}

type Bitmaps = Pick<ShareCardJob, 'avatar' | 'logo' | 'icons'>;

/** The page's end of the worker that draws share cards. Once it has failed it is not used again. */
@Injectable({ providedIn: 'root' })
export class ShareCardDrawingWorker {
  private readonly start = inject(SHARE_CARD_WORKER_FACTORY);
  private worker: Worker | null = null;
  private broken = false;
  private lastId = 0;
  private readonly jobs = new Map<number, PendingJob>();
  /**
   * Keyed by the assets object itself, so variants drawn from the same object share one
   * conversion. The promise is stored, not its result, so that overlapping draws share it too.
   */
  private readonly bitmaps = new WeakMap<ShareCardAssets, Promise<Bitmaps>>();

  get usable(): boolean {
    return !!this.start && !this.broken;
  }

  async draw(variant: ShareCardVariant, data: ShareCardData, assets: ShareCardAssets, scale: number) {
    let bitmaps = this.bitmaps.get(assets);
    if (!bitmaps) this.bitmaps.set(assets, (bitmaps = toBitmaps(assets)));
    const pictures = await bitmaps;
    // The worker may have been given up while the bitmaps were being made. Without this second
    // look, startWorker would bring up a new one.
    if (!this.usable) throw new ShareCardWorkerError();
    const id = ++this.lastId;
    const message: ShareCardJob = { id, variant, data, scale, site: assets.site, ...pictures };
    return new Promise<Blob>((resolve, reject) => {
      // Registered before the post, so that giveUp in the catch finds this job and rejects it with
      // the others.
      this.jobs.set(id, { resolve, reject });
      try {
        this.worker ??= this.startWorker();
        // Nothing is transferred: the bitmaps are cloned, so the kept ones still work for the next
        // draw.
        this.worker.postMessage(message);
      } catch {
        this.giveUp();
      }
    });
  }

  giveUp() {
    this.broken = true;
    this.worker?.terminate();
    this.worker = null;
    for (const job of this.jobs.values()) job.reject(new ShareCardWorkerError());
    this.jobs.clear();
  }

  private startWorker(): Worker {
    const worker = this.start!();
    worker.onmessage = ({ data }: MessageEvent<ShareCardReply>) => this.settle(data);
    // The event names no job, so all that are waiting have to fail.
    worker.onerror = () => this.giveUp();
    return worker;
  }

  private settle(reply: ShareCardReply) {
    const job = this.jobs.get(reply.id);
    if (!job) return;
    this.jobs.delete(reply.id);
    if ('blob' in reply) job.resolve(reply.blob);
    else job.reject(reply.failure === 'fonts' ? new CanvasFontsNotReadyError() : new ShareCardWorkerError());
  }
}

async function toBitmaps({ avatar, logo, icons }: ShareCardAssets): Promise<Bitmaps> {
  // A picture that can't be decoded becomes null on its own. Otherwise one rejection would fail
  // the whole Promise.all, and with it each draw from these assets.
  const bitmap = async (picture: ImageBitmapSource | null) =>
    picture && createImageBitmap(picture).catch(() => null);
  const [avatarBitmap, logoBitmap, ...iconBitmaps] = await Promise.all(
    [avatar, logo, ...icons.values()].map(bitmap),
  );
  // A Map gives keys and values in the same order, so index i joins a name to its bitmap.
  const pairs = [...icons.keys()].map((name, i) => [name, iconBitmaps[i]] as const);
  return {
    avatar: avatarBitmap ?? null,
    logo: logoBitmap ?? null,
    icons: pairs.flatMap(([name, icon]) => (icon ? [[name, icon] as [string, ImageBitmap]] : [])),
  };
}
