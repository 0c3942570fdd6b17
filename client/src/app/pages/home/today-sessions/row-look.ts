import { clamp } from '#contract/rules/clamp';
import { toPersianDigits } from '#contract/rules/digits';

const tints = ['primary', 'accent', 'success', 'warning', 'orange', 'purple'];
const SMALLEST_SHARE = 0.08;

/** A colour that always goes with the same title. */
export function subjectTint(title: string): string {
  const sum = [...title].reduce((sum, character) => (sum + character.charCodeAt(0)) % 997, 0);
  return `var(--color-${tints[sum % tints.length]})`;
}

/** The first letter or digit of a title. */
export function initialOf(title: string): string {
  const text = title.trim();
  const [initial = '؟'] = text.replace(/^[^\p{L}\p{N}]+/u, '') || text;
  return toPersianDigits(initial);
}

/** How much of its bar a row fills, beside the longest of the day. */
export function shareOf(minutes: number, longest: number): number {
  if (!(minutes > 0 && longest > 0)) return 0;
  return Math.round(clamp(minutes / longest, SMALLEST_SHARE, 1) * 1000) / 1000;
}
