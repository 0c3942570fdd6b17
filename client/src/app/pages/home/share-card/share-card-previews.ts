/*
 * Draws the previews in half size and the full pictures on demand, and keeps both until the sheet
 * closes. An effect starts the chosen shape as soon as there is data and drawing won't disturb the
 * entrance; each finished preview then sets off the other shape. Both sizes share one promise of
 * assets. Several drawings can be under way at once, so `images`, `building` and `closed` decide
 * whether a result is still wanted.
 */
import { computed, DestroyRef, effect, inject, type Signal, signal, untracked } from '@angular/core';
import type { ShareCardAssets } from '#app/features/share-card/share-card-blocks';
import type { ShareCardData, ShareCardVariant } from '#app/features/share-card/share-card-layout';
import { type ShareCardImage, ShareCardRenderer } from '#app/features/share-card/share-card-renderer';
import { CanvasFontsNotReadyError } from '#app/shared/canvas/share-font-loader';

type Images = Partial<Record<ShareCardVariant, ShareCardImage>>;

const PREVIEW_SCALE = 0.5;
const ENTRANCE = 340;
const otherOf = { story: 'square', square: 'story' } as const;

/**
 * The pictures of one opening of the sheet: the chosen one first, then the other. Drawing on the page waits until
 * the sheet has come in, or it would jerk. What is done after the sheet has closed goes back to the renderer.
 */
export class ShareCardPreviews {
  private readonly renderer = inject(ShareCardRenderer);
  private readonly images = signal<Images>({});
  private readonly fulls: Images = {};
  private readonly entered = signal(false);
  private readonly fromCache = signal(false);
  /**
   * Shapes being drawn now. It keeps the effect, the idle callback and the two shapes' calls to
   * each other from drawing one twice.
   */
  private readonly building = new Set<ShareCardVariant>();
  /**
   * Kept as a promise, so that callers arriving during the preparation share it. Cleared on
   * failure, or each retry would get the same rejection.
   */
  private assets: Promise<ShareCardAssets> | undefined;
  private closed = false;
  private cancelIdle?: () => void;

  /** None appears while the sheet is still moving, unless it was there at once. */
  readonly shown = computed(() => (this.entered() || this.fromCache() ? this.images() : {}));
  readonly current = computed(() => this.images()[this.variant()]);
  readonly problem = signal<'fonts' | 'draw' | null>(null);

  constructor(
    private readonly data: Signal<ShareCardData | null>,
    private readonly variant: Signal<ShareCardVariant>,
  ) {
    const entrance = setTimeout(() => this.entered.set(true), ENTRANCE);
    inject(DestroyRef).onDestroy(() => {
      this.closed = true;
      clearTimeout(entrance);
      this.cancelIdle?.();
      // The pictures belong to this opening and are handed back together, previews and full ones.
      this.renderer.revoke([...Object.values(this.images()), ...Object.values(this.fulls)]);
    });
    effect(() => {
      // All three are read before the early return, so that a change in any of them runs the
      // effect again.
      const [shape, card, entered] = [variant(), data(), this.entered()];
      if (!card) return;
      // `build` and `show` read and write signals of their own; tracked, they would make the
      // effect depend on its own results.
      untracked(() => {
        if (this.images()[shape]) return;
        // The chosen shape goes first; a waiting job for the other would compete with it.
        this.cancelIdle?.();
        // Smooth means drawn off the page's thread or already cached. Otherwise nothing happens
        // now, and the effect runs again when `entered` turns true.
        const isSmooth = this.renderer.offMainThread || !!this.renderer.peek(shape, card, PREVIEW_SCALE);
        if (entered || isSmooth) void this.build(shape);
      });
    });
  }

  retry() {
    this.problem.set(null);
    this.assets = undefined;
    void this.build(this.variant());
  }

  /** The chosen picture in its full size; null when the sheet was closed meanwhile. */
  async full(): Promise<ShareCardImage | null> {
    const [shape, card] = [this.variant(), this.data()];
    const known = this.fulls[shape];
    if (known || !card) return known ?? null;
    try {
      const image = await this.renderer.render(shape, card, await this.prepare(card));
      // Kept for the next call, so sending after saving doesn't draw again.
      if (!this.closed) return (this.fulls[shape] = image);
      this.renderer.revoke([image]);
      return null;
    } catch (error) {
      this.assets = undefined;
      // Passed on, since the caller shows the message; `problem` is for the previews.
      throw error;
    }
  }

  private prepare(card: ShareCardData): Promise<ShareCardAssets> {
    return (this.assets ??= this.renderer.prepare(card));
  }

  private async build(shape: ShareCardVariant): Promise<void> {
    const card = this.data();
    // Makes repeated calls harmless: a shape that is drawn or in the making is left alone.
    if (!card || this.images()[shape] || this.building.has(shape)) return;
    const cached = this.renderer.peek(shape, card, PREVIEW_SCALE);
    if (cached) {
      // Lifts the entrance's hold on `shown`, as a cached picture costs no drawing.
      if (!this.entered()) this.fromCache.set(true);
      return this.show(shape, cached);
    }
    this.building.add(shape);
    try {
      const assets = await this.prepare(card);
      if (this.closed) return;
      // Both shapes can be drawn side by side off the page's thread. The other's call back for
      // this one ends at once, because this one is in `building`.
      if (this.renderer.offMainThread) void this.build(otherOf[shape]);
      const image = await this.renderer.render(shape, card, assets, PREVIEW_SCALE);
      // Cleanup has already run by now, so nobody else would hand this late picture back.
      if (this.closed) this.renderer.revoke([image]);
      else this.show(shape, image);
    } catch (error) {
      this.assets = undefined;
      this.problem.set(error instanceof CanvasFontsNotReadyError ? 'fonts' : 'draw');
    } finally {
      this.building.delete(shape);
    }
  }

  private show(shape: ShareCardVariant, image: ShareCardImage) {
    this.images.update(images => ({ ...images, [shape]: image }));
    const buildOther = () => void this.build(otherOf[shape]);
    this.cancelIdle?.();
    // On the page's thread the other shape waits for a quiet moment. If it is there already,
    // `build` returns at once, which ends the back and forth.
    if (this.renderer.offMainThread) buildOther();
    else this.cancelIdle = whenIdle(buildOther);
  }
}

/** Returns what cancels it. */
function whenIdle(act: () => void): () => void {
  if (typeof requestIdleCallback === 'function') {
    // The timeout makes it run after 2 seconds even if the page never falls idle.
    const idle = requestIdleCallback(act, { timeout: 2000 });
    return () => cancelIdleCallback(idle);
  }
  const timer = setTimeout(act, 700);
  return () => clearTimeout(timer);
}
