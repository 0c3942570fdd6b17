import { clamp } from './clamp';

/** The reader's text size, in per cent. */
export const textSizeLimits = { least: 85, most: 130, step: 5 };

export function toTextSize(percent: number): number {
  return clamp(Math.round(percent), textSizeLimits.least, textSizeLimits.most);
}
