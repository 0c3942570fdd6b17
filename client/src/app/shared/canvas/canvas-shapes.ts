/** What is drawn on, be it on the page or in a worker. */
export type Drawing = Omit<OffscreenCanvasRenderingContext2D, 'canvas'>;

export const GOLD = '#FDE68A';

type Stop = [offset: number, colour: string];

export function withStops(gradient: CanvasGradient, ...stops: Stop[]): CanvasGradient {
  for (const stop of stops) gradient.addColorStop(...stop);
  return gradient;
}

/** Begins the path of a rectangle with round corners. */
export function roundRect(
  context: Drawing,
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
export function sparkle(context: Drawing, x: number, y: number, r: number, color: string) {
  context.save();
  context.globalAlpha = 0.85;
  context.fillStyle = color;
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
export function diamond(context: Drawing, x: number, y: number, r: number, color: string) {
  context.save();
  context.shadowColor = color;
  context.shadowBlur = 2 * r;
  context.fillStyle = color;
  context.beginPath();
  context.moveTo(x, y - r);
  context.lineTo(x + r, y);
  context.lineTo(x, y + r);
  context.lineTo(x - r, y);
  context.fill();
  context.restore();
}
