/** The reader's text size, in per cent. */
export const textSizeLimits = { least: 85, most: 130, step: 5 };

export function toTextSize(percent: number): number {
  return Math.min(textSizeLimits.most, Math.max(textSizeLimits.least, Math.round(percent)));
}
