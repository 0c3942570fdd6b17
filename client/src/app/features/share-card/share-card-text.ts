import type { Drawing } from '#app/shared/canvas/canvas-shapes';
import { shareFont } from '#app/shared/canvas/share-fonts';

const STEP = 2;

/** Sets the font, smaller where the text is wider than this, down to about `floor` times its size. */
export function fitFont(
  context: Pick<Drawing, 'font' | 'measureText'>,
  text: string,
  width: number,
  weight: number,
  size: number,
  floor: number,
) {
  const least = floor * size;
  context.font = shareFont(weight, size);
  while (size > least && context.measureText(text).width > width) {
    size -= STEP;
    context.font = shareFont(weight, size);
  }
}

/** Cuts a text that is too wide, and says so by an ellipsis. */
export function ellipsize(context: Pick<Drawing, 'measureText'>, text: string, width: number): string {
  if (context.measureText(text).width <= width) return text;
  const letters = [...text];
  do letters.pop();
  while (letters.length > 1 && context.measureText(`${letters.join('')}…`).width > width);
  return `${letters.join('')}…`;
}

export function shareCardInitial(fullName: string): string {
  return [...fullName.trim()][0] ?? 'ک';
}
