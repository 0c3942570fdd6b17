import { Injectable } from '@angular/core';
import { loadShareFonts, shareFont } from './share-fonts';

export class CanvasFontsNotReadyError extends Error {
  override readonly name = 'CanvasFontsNotReadyError';

  constructor() {
    super('canvas fonts are not ready');
  }
}

/** Loads the fonts of share images into the page, once for all who draw there. */
@Injectable({ providedIn: 'root' })
export class ShareFontLoader {
  private ready = false;
  private pending: Promise<void> | null = null;

  readonly font = shareFont;

  /** Before a share image is drawn. Fails with a CanvasFontsNotReadyError, after which it can be tried again. */
  async ensure(): Promise<void> {
    if (this.ready) return;
    const { fonts } = document as Partial<Document>;
    if (!fonts || typeof FontFace === 'undefined') return;
    this.pending ??= loadShareFonts(fonts).then(
      () => void (this.ready = true),
      () => {
        this.pending = null;
        throw new CanvasFontsNotReadyError();
      },
    );
    return this.pending;
  }
}
