import { clamp } from '#contract/rules/clamp';
import { toPersianDigits, twoDigits } from '#contract/rules/digits';
import type { LeaderboardEntry } from '#contract/arena';

const people = ['primary', 'room-5', 'success', 'purple', 'warning', 'accent', 'orange'];
const ROOM_COLORS = 6;

export function charSumHash(text: string): number {
  let sum = 0;
  for (let i = 0; i < text.length; i++) sum = (sum + text.charCodeAt(i)) | 0;
  return Math.abs(sum);
}

/** A colour of the theme, always the same for the same user. */
export const personColor = (id: string) => `var(--color-${people[charSumHash(id) % people.length]})`;

/** The ground on which the first letter of a name stands in white, in light and dark themes. */
export function personTint(id: string): string {
  const shade = (lightness: number) => `oklch(from ${personColor(id)} ${lightness} min(c, 0.15) h)`;
  return `linear-gradient(135deg, ${shade(0.57)}, ${shade(0.47)})`;
}

export const roomTint = (title: string) => `var(--color-room-${(charSumHash(title) % ROOM_COLORS) + 1})`;

/** ۲:۰۵ for 125 minutes. */
export function hoursMinutesLabel(value: number | null | undefined): string {
  const minutes = Math.max(0, Math.floor(Number(value) || 0));
  return toPersianDigits(`${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}`);
}

/** How much of the best one's result this is, from 0 to 1. */
export const shareOf = (value: number, best: number) => (best > 0 ? clamp(value / best, 0, 1) : 0);

/** What the viewer lacks to the rank above, if that one is on the board. */
export function nextRankGap(entries: readonly LeaderboardEntry[]): { points: number; rank: number } | null {
  const own = entries.find(({ isMe }) => isMe);
  if (!own || own.rank <= 1) return null;
  const next = entries.find(({ rank }) => rank === own.rank - 1);
  const points = next ? next.totalXp - own.totalXp : 0;
  return next && points > 0 ? { points, rank: next.rank } : null;
}
