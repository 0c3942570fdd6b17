export const GOLD = '#FDE68A';
const SHRINK = 4;

type Stop = [offset: number, colour: string];

export function withStops(gradient: CanvasGradient, ...stops: Stop[]): CanvasGradient {
  for (const stop of stops) gradient.addColorStop(...stop);
  return gradient;
}

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A surface to draw on. It is kept where the processor can read it, as it ends in a file and not on the screen. */
export function newSurface(width: number, height: number): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('canvas-unavailable');
  return context;
}

/**
 * Lets taps through. A canvas only notes what it is told, and paints it all when somebody asks for a pixel: for
 * a whole card that takes a slow phone half a second.
 */
export function yieldToMain(context: CanvasRenderingContext2D): Promise<void> {
  context.getImageData(0, 0, 1, 1);
  return new Promise(resolve => setTimeout(resolve));
}

/** Draws a picture over its shadow. The shadow is blurred in small and then enlarged, which looks the same. */
export async function drawWithShadow(
  context: CanvasRenderingContext2D,
  picture: CanvasImageSource,
  { x, y, w, h }: Box,
  { colour, blur, down }: { colour: string; blur: number; down: number },
) {
  const rim = 1.5 * blur; // where it has faded away
  const small = newSurface(Math.ceil((w + 2 * rim) / SHRINK), Math.ceil((h + 2 * rim) / SHRINK));
  const { width, height } = small.canvas;
  // The picture itself stands beside the surface, and only its shadow falls on it.
  Object.assign(small, { shadowColor: colour, shadowBlur: blur / SHRINK, shadowOffsetX: width });
  small.drawImage(picture, rim / SHRINK - width, rim / SHRINK, w / SHRINK, h / SHRINK);
  await yieldToMain(small);
  context.drawImage(small.canvas, x - rim, y - rim + down, width * SHRINK, height * SHRINK);
  await yieldToMain(context);
  context.drawImage(picture, x, y, w, h);
  await yieldToMain(context);
}

/** Begins the path of a rectangle with round corners. */
export function roundRect(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
) {
  const r = Math.min(radius, width / 2, height / 2);
  context.beginPath();
  context.moveTo(x + r, y);
  context.arcTo(x + width, y, x + width, y + height, r);
  context.arcTo(x + width, y + height, x, y + height, r);
  context.arcTo(x, y + height, x, y, r);
  context.arcTo(x, y, x + width, y, r);
  context.closePath();
}

/** A star with four points. */
export function sparkle(context: CanvasRenderingContext2D, x: number, y: number, r: number, colour: string) {
  context.save();
  context.globalAlpha = 0.85;
  context.fillStyle = colour;
  context.beginPath();
  context.moveTo(x, y - r);
  context.quadraticCurveTo(x, y, x + r, y);
  context.quadraticCurveTo(x, y, x, y + r);
  context.quadraticCurveTo(x, y, x - r, y);
  context.quadraticCurveTo(x, y, x, y - r);
  context.fill();
  context.restore();
}

/** Glows in its own colour. */
export function diamond(context: CanvasRenderingContext2D, x: number, y: number, r: number, colour: string) {
  context.save();
  context.shadowColor = colour;
  context.shadowBlur = 2 * r;
  context.fillStyle = colour;
  context.beginPath();
  context.moveTo(x, y - r);
  context.lineTo(x + r, y);
  context.lineTo(x, y + r);
  context.lineTo(x - r, y);
  context.fill();
  context.restore();
}
