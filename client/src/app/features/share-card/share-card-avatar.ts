/*
 * Draws a round avatar from the outside in: a pale full ring, a gold arc over it for the progress,
 * then the picture or initial clipped to a circle, and a white rim. The helper `circle` just sets
 * the path, and the call after it strokes or clips that path.
 */
import { type Drawing, GOLD, withStops } from '#app/shared/canvas/canvas-shapes';
import { shareFont } from '#app/shared/canvas/share-fonts';
import type { ShareCardData } from './share-card-layout';
import { shareCardInitial } from './share-card-text';

/**
 * Twelve o'clock; arcs run clockwise from there.
 */
const TOP = -Math.PI / 2;

/** The student's picture, or the first letter of the name, in a ring that shows how far the level has come. */
export function drawAvatar(
  context: Drawing,
  x: number,
  y: number,
  radius: number,
  { fullName, levelProgress }: Pick<ShareCardData, 'fullName' | 'levelProgress'>,
  picture: HTMLImageElement | ImageBitmap | null,
) {
  const ring = radius + 20;
  const circle = (r: number, share = 1) => {
    context.beginPath();
    context.arc(x, y, r, TOP, TOP + share * 2 * Math.PI);
  };
  context.lineWidth = 12;
  context.lineCap = 'round';
  context.strokeStyle = 'rgba(255,255,255,0.20)';
  circle(ring);
  context.stroke();
  // NaN and infinity count as no progress, and more than 1 is a full ring. A negative share passes
  // here but draws no arc.
  const share = Number.isFinite(levelProgress) ? Math.min(1, levelProgress) : 0;
  if (share > 0) {
    const gold = context.createLinearGradient(x - ring, 0, x + ring, 0);
    context.strokeStyle = withStops(gold, [0, GOLD], [1, '#F59E0B']);
    circle(ring, share);
    context.stroke();
  }

  context.save();
  circle(radius);
  context.clip();
  if (picture) {
    // Scales the shorter side to the diameter. With radius 100, a 400 by 200 picture gets factor 1
    // and loses 100 at either side to the clip.
    const cover = (2 * radius) / Math.min(picture.width, picture.height);
    const [width, height] = [picture.width * cover, picture.height * cover];
    context.drawImage(picture, x - width / 2, y - height / 2, width, height);
  } else {
    const blue = context.createLinearGradient(x - radius, y - radius, x + radius, y + radius);
    context.fillStyle = withStops(blue, [0, '#60A5FA'], [1, '#1E40AF']);
    context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
    context.fillStyle = '#FFFFFF';
    context.font = shareFont(800, Math.round(radius));
    context.textBaseline = 'middle';
    context.fillText(shareCardInitial(fullName), x, y + 4);
  }
  // Ends the clip before the rim, whose outer half would otherwise be cut off.
  context.restore();
  context.strokeStyle = '#FFFFFF';
  context.lineWidth = 5;
  circle(radius);
  context.stroke();
}
