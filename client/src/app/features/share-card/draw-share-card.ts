/*
 * Paints a share card on a canvas as a generator: first the background, then block after block
 * from top to bottom, with a pause after each. The blocks come with their heights, from which
 * `placeBlocks` gives the first top and the gap between them. The caller has to run the generator
 * to its end for a whole card.
 */
import { type Drawing, withStops } from '#app/shared/canvas/canvas-shapes';
import { type ShareCardAssets, shareCardBlocks } from './share-card-blocks';
import {
  placeBlocks,
  type ShareCardData,
  type ShareCardLayout,
  shareCardLayouts,
  shareCardSize,
  type ShareCardVariant,
} from './share-card-layout';

export const SHARE_CARD_FILE = { type: 'image/jpeg', quality: 0.92 };

/** Draws step by step, so that a page can answer taps in between. The canvas has the size of `shareCardSize`. */
export function* drawShareCard(
  context: Drawing,
  variant: ShareCardVariant,
  data: ShareCardData,
  assets: ShareCardAssets,
  scale: number,
): Generator<void> {
  const layout = shareCardLayouts[variant];
  const { width, height } = shareCardSize(variant, scale);
  // From here on all positions are in layout units, whatever the pixel size. It multiplies the
  // transform already set, so the context should come without one.
  context.scale(width / layout.w, height / layout.h);
  context.textAlign = 'center';
  context.direction = 'rtl';
  context.imageSmoothingQuality = 'high';
  drawBackground(context, layout);
  yield;

  const blocks = shareCardBlocks(context, layout, data, assets);
  const placed = placeBlocks(
    layout,
    blocks.map(block => block.height),
  );
  // With a top of 100, a height of 96 and a gap of 30, the next block starts at 226.
  let { top } = placed;
  for (const block of blocks) {
    // Keeps a block's clip, font, baseline and text direction from reaching the next one.
    context.save();
    block.draw(top);
    context.restore();
    top += block.height + placed.gap;
    yield;
  }
}

function drawBackground(context: Drawing, { w, h }: ShareCardLayout) {
  const glow = (x: number, y: number, r: number, color: string) =>
    withStops(context.createRadialGradient(x, y, 0, x, y, r), [0, color], [1, 'rgba(255,255,255,0)']);
  const sky = context.createLinearGradient(0, 0, w, h);
  // The sky is opaque and must come first; the glows fade to full transparency and let it through.
  for (const gradient of [
    withStops(sky, [0, '#172554'], [0.5, '#2563EB'], [1, '#1D4ED8']),
    glow(0.88 * w, 0.08 * h, 0.7 * w, 'rgba(147,197,253,0.40)'),
    glow(0.05 * w, 0.5 * h, 0.6 * w, 'rgba(59,130,246,0.45)'),
    glow(0.85 * w, 0.93 * h, 0.55 * w, 'rgba(251,191,36,0.16)'),
  ]) {
    context.fillStyle = gradient;
    context.fillRect(0, 0, w, h);
  }
  context.strokeStyle = 'rgba(255,255,255,0.06)';
  context.lineWidth = 2;
  for (const [x, y] of [
    [0.92 * w, 0.16 * h],
    [0.08 * w, 0.84 * h],
  ] as const) {
    for (const radius of [70, 140, 210, 280]) {
      context.beginPath();
      context.arc(x, y, radius, 0, 2 * Math.PI);
      context.stroke();
    }
  }
}
