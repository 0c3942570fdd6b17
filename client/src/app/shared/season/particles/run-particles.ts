import type { SeasonName } from '#contract/season';
import { seasonPalettes } from '#app/core/season/season-palettes';
import type { SeasonPlacement } from '../placements';
import { deviceTier, particleCount } from './particle-count';
import { SeasonParticleField } from './season-particle-field';

interface Scene {
  season: SeasonName;
  placement: SeasonPlacement;
  dark: boolean;
  sprite: HTMLImageElement | null;
}

const FINEST_RATIO = 1.5;
const SLOW_PAINT_MS = 1000 / 30;

/** Lets a new field play on the canvas, until the returned function is called. */
export function runParticles(canvas: HTMLCanvasElement, { placement, ...scene }: Scene): () => void {
  const context = canvas.getContext('2d');
  if (!context) return () => undefined;

  const fit = () => {
    const { clientWidth: width, clientHeight: height } = canvas;
    const ratio = Math.min(FINEST_RATIO, devicePixelRatio || 1);
    canvas.width = Math.max(1, Math.round(width * ratio));
    canvas.height = Math.max(1, Math.round(height * ratio));
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    return { width, height };
  };

  const tier = deviceTier();
  const colors = seasonPalettes[scene.season][scene.dark ? 'dark' : 'light'].particles;
  let field: SeasonParticleField | undefined;
  // Its first report comes when the canvas has been laid out; before that it has a size of its own.
  const observer = new ResizeObserver(() => {
    const size = fit();
    const count = particleCount(placement, size.width, tier);
    if (field) field.resize(size.width, size.height);
    else field = new SeasonParticleField({ ...scene, ...size, colors, count });
    field.draw(context); // a canvas of a new size is empty
  });
  observer.observe(canvas);

  let steppedAt = performance.now();
  let paintedAt = 0;
  let frame = requestAnimationFrame(function play(now) {
    frame = requestAnimationFrame(play);
    field?.step((now - steppedAt) / 1000);
    steppedAt = now;
    if (tier < 1 && now - paintedAt < SLOW_PAINT_MS) return;
    paintedAt = now;
    field?.draw(context);
  });
  return () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
  };
}
