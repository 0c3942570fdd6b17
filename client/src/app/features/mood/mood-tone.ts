import type { MoodEntry } from '#contract/mood';

/** In what voice the app speaks to somebody today. */
export type MoodTone = 'low' | 'steady' | 'high' | 'unknown';

export function moodToneOf(entry: MoodEntry | null): MoodTone {
  if (!entry) return 'unknown';
  const { moodLevel, energyLevel } = entry;
  if (moodLevel <= 2) return 'low';
  const isTired = energyLevel <= 2;
  if (moodLevel === 3) return isTired ? 'low' : 'steady';
  return isTired ? 'steady' : 'high';
}
