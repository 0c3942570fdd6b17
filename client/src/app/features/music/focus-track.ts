import type { FocusTrack } from '#contract/study';
import { isObject } from '#app/core/api/envelope';

/** Whether a record from the server can be played. */
export function isFocusTrack(value: unknown): value is FocusTrack {
  if (!isObject(value)) return false;
  const { id, title, streamUrl } = value as Record<string, unknown>;
  return typeof id === 'string' && id !== '' && typeof title === 'string' && isWebAddress(streamUrl);
}

function isWebAddress(value: unknown): boolean {
  if (typeof value !== 'string' || !value.trim()) return false;
  try {
    return /^https?:$/.test(new URL(value.trim(), document.baseURI).protocol);
  } catch {
    return false;
  }
}

const TINTS = ['primary', 'purple', 'accent', 'success', 'error', 'warning'];

/** The colour of the track at this place of the server's list. */
export function trackTint(position: number): string {
  const count = TINTS.length;
  return `var(--color-${TINTS[((position % count) + count) % count]})`;
}
