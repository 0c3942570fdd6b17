import { diamond, type Drawing, GOLD } from './canvas-shapes';
import { shareFont } from './share-fonts';

/** The lines of a text that is no wider than this. A longer word stands alone on its line. */
export function wrap(context: Drawing, text: string, width: number): string[] {
  const lines = [''];
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const line = lines.at(-1)!;
    const longer = line ? `${line} ${word}` : word;
    if (!line || context.measureText(longer).width <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}

const SMALLEST = 14;

/** Sets the font, as much smaller as the text needs to be no wider than this. */
export function fit(context: Drawing, text: string, width: number, weight: number, size: number) {
  context.font = shareFont(weight, size);
  while (size > SMALLEST && context.measureText(text).width > width) {
    context.font = shareFont(weight, --size);
  }
}

export function clip(text: string, length: number): string {
  const letters = [...text];
  return letters.length > length ? `${letters.slice(0, length - 1).join('')}…` : text;
}

/** A text, or a small diamond by its radius. */
export type RunItem = { text: string; font: string; color: string } | { gem: number };

/** Items in one line, read from the right, centred as a whole. */
export function drawRun(
  context: Drawing,
  cx: number,
  baseline: number,
  items: readonly RunItem[],
  gap: number,
) {
  const widths = items.map(item => {
    if ('gem' in item) return 2 * item.gem;
    context.font = item.font;
    return context.measureText(item.text).width;
  });
  let x = cx + (widths.reduce((sum, width) => sum + width, 0) + gap * (items.length - 1)) / 2;
  context.save();
  context.textAlign = 'right';
  items.forEach((item, i) => {
    if ('gem' in item) {
      diamond(context, x - item.gem, baseline - 1.6 * item.gem, item.gem, GOLD);
    } else {
      context.font = item.font;
      context.fillStyle = item.color;
      context.fillText(item.text, x, baseline);
    }
    x -= widths[i]! + gap;
  });
  context.restore();
}
