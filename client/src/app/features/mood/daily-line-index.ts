import type { MoodLineContext } from './mood-lines';

/** A number for each place that stays the same for a day of this device, and is another one tomorrow. */
export function dailyLineIndex(context: MoodLineContext, now = new Date()): number {
  const text = `${now.getFullYear()}-${now.getMonth()}-${now.getDate()}-${context}`;
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0;
  return Math.abs(hash);
}
