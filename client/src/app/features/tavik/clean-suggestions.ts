/*
 * Turns untyped lists into what the app can show, and answers an empty list for a value that is no
 * array. Suggestions lose entries without a usable id or text, while an unknown category or source
 * falls back to a default.
 */
import type { TavikSuggestion } from '#contract/tavik';
import { isObject } from '#app/core/api/envelope';

const MAX_SUGGESTIONS = 8;
const MAX_FOLLOW_UPS = 3;

const categories: TavikSuggestion['category'][] = [
  'start',
  'plan',
  'explain',
  'test',
  'review',
  'motivation',
  'report',
  'other',
];
const sources: TavikSuggestion['source'][] = ['pinned', 'library', 'ai'];

/** What can be shown of a list, from the server or as it was kept on the device. */
export function cleanTavikSuggestions(value: unknown): TavikSuggestion[] {
  if (!Array.isArray(value)) return [];
  const clean: TavikSuggestion[] = [];
  for (const entry of value as unknown[]) {
    // Counts accepted entries, so bad ones at the front don't use up the eight places.
    if (clean.length === MAX_SUGGESTIONS) break;
    if (!isObject(entry)) continue;
    const { id, text, category, source } = entry as Record<string, unknown>;
    if (typeof id !== 'string' || !id || typeof text !== 'string' || !text.trim()) continue;
    clean.push({
      id,
      text: text.trim(),
      category: categories.find(each => each === category) ?? 'other',
      source: sources.find(each => each === source) ?? 'library',
    });
  }
  return clean;
}

export function cleanTavikFollowUps(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const texts = (value as unknown[]).filter(entry => typeof entry === 'string').map(text => text.trim());
  // Trimming came first, so ' a ' and 'a' count as one before the cut to three.
  return [...new Set(texts.filter(Boolean))].slice(0, MAX_FOLLOW_UPS);
}
