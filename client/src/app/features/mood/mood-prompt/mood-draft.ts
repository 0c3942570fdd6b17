import { computed, signal } from '@angular/core';
import { moodNoteMax } from '#contract/rules/mood';
import type { MoodRequest } from '#contract/mood';

/** What the student has chosen and written so far. */
export class MoodDraft {
  /** 0 for none yet. */
  readonly mood = signal(0);
  readonly energy = signal(3);
  readonly note = signal('');
  /** None as long as something is missing. */
  readonly request = computed(() => buildMoodRequest(this.mood(), this.energy(), this.note()));
}

export function buildMoodRequest(mood: number, energy: number, note: string): MoodRequest | undefined {
  if (![mood, energy].every(level => Number.isInteger(level) && level >= 1 && level <= 5)) return undefined;
  const notes = note.trim().slice(0, moodNoteMax).trim();
  return { moodLevel: mood, energyLevel: energy, ...(notes && { notes }) };
}
