import { inject, Injectable } from '@angular/core';
import { within } from '#app/core/within';
import { encode, newSurface, yieldToMain } from '#app/shared/canvas/page-canvas';
import { CanvasFontsNotReadyError, ShareFontLoader } from '#app/shared/canvas/share-font-loader';
import { drawShareCard, SHARE_CARD_FILE } from './draw-share-card';
import type { ShareCardAssets } from './share-card-blocks';
import { ShareCardDrawingWorker } from './share-card-drawing-worker';
import { type ShareCardData, shareCardSize, type ShareCardVariant } from './share-card-layout';
import { ShareCardPictures } from './share-card-pictures';

export interface ShareCardImage {
  variant: ShareCardVariant;
  blob: Blob;
  /** Of the blob. It holds as long as the renderer keeps the picture. */
  url: string;
  width: number;
  height: number;
}

const MAX_KEPT = 8;
const DECODING_TIMEOUT_MS = 1500;

/** Makes the picture of a student's progress: in a worker, or on the page where that fails. */
@Injectable({ providedIn: 'root' })
export class ShareCardRenderer {
  private readonly fonts = inject(ShareFontLoader);
  private readonly worker = inject(ShareCardDrawingWorker);
  private readonly pictures = inject(ShareCardPictures);
  /** The oldest first. */
  private readonly cache = new Map<string, ShareCardImage>();
  private readonly making = new Map<string, Promise<ShareCardImage>>();

  get offMainThread(): boolean {
    return this.worker.usable;
  }

  /** The pictures for a card, to be used for all its variants. */
  async prepare(data: ShareCardData): Promise<ShareCardAssets> {
    if (!this.offMainThread) await this.fonts.ensure();
    return this.pictures.load(data);
  }

  /** What was made before, or null. */
  peek(variant: ShareCardVariant, data: ShareCardData, scale = 1): ShareCardImage | null {
    return this.cache.get(keyOf(variant, data, scale)) ?? null;
  }

  /** Fails with a CanvasFontsNotReadyError when the fonts don't come, after which it can be tried again. */
  async render(
    variant: ShareCardVariant,
    data: ShareCardData,
    assets: ShareCardAssets,
    scale = 1,
  ): Promise<ShareCardImage> {
    const key = keyOf(variant, data, scale);
    const known = this.cache.get(key) ?? this.making.get(key);
    if (known) return known;
    const image = this.make(variant, data, assets, scale).then(made => {
      this.keep(key, made);
      return made;
    });
    this.making.set(key, image);
    return image.finally(() => this.making.delete(key));
  }

  /** For pictures that are no longer shown. Those in the cache stay. */
  revoke(images: readonly ShareCardImage[]) {
    const kept = new Set([...this.cache.values()].map(({ url }) => url));
    for (const { url } of images) if (!kept.has(url)) URL.revokeObjectURL(url);
  }

  private async make(
    variant: ShareCardVariant,
    data: ShareCardData,
    assets: ShareCardAssets,
    scale: number,
  ): Promise<ShareCardImage> {
    const blob =
      (await this.drawInWorker(variant, data, assets, scale)) ??
      (await this.drawOnPage(variant, data, assets, scale));
    const url = URL.createObjectURL(blob);
    if (scale < 1) await decoded(url);
    return { variant, blob, url, ...shareCardSize(variant, scale) };
  }

  private keep(key: string, image: ShareCardImage) {
    this.cache.set(key, image);
    for (const [oldest, { url }] of this.cache) {
      if (this.cache.size <= MAX_KEPT) break;
      this.cache.delete(oldest);
      URL.revokeObjectURL(url);
    }
  }

  /** Null when the worker can't. */
  private async drawInWorker(...card: Parameters<ShareCardDrawingWorker['draw']>): Promise<Blob | null> {
    if (!this.worker.usable) return null;
    try {
      return await this.worker.draw(...card);
    } catch (error) {
      if (error instanceof CanvasFontsNotReadyError) throw error;
      this.worker.giveUp();
      return null;
    }
  }

  private async drawOnPage(
    variant: ShareCardVariant,
    data: ShareCardData,
    assets: ShareCardAssets,
    scale: number,
  ): Promise<Blob> {
    await this.fonts.ensure();
    try {
      return await paint(variant, data, assets, scale);
    } catch (error) {
      if (!assets.avatar) throw error;
      return paint(variant, data, { ...assets, avatar: null }, scale);
    }
  }
}

async function paint(...[variant, data, assets, scale]: Parameters<ShareCardDrawingWorker['draw']>) {
  const { width, height } = shareCardSize(variant, scale);
  const context = newSurface(width, height);
  const steps = drawShareCard(context, variant, data, assets, scale);
  while (!steps.next().done) await yieldToMain(context);
  return encode(context.canvas, SHARE_CARD_FILE.type, SHARE_CARD_FILE.quality);
}

function keyOf(variant: ShareCardVariant, data: ShareCardData, scale: number): string {
  return `${variant}:${scale}:${JSON.stringify(data)}`;
}

/** So that a preview appears at once and whole. */
async function decoded(url: string): Promise<void> {
  const image = new Image();
  image.src = url;
  await within(image.decode(), DECODING_TIMEOUT_MS, undefined);
}
