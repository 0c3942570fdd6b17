import { clamp } from '#contract/rules/clamp';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';

const BASES = [22, 38, 58, 82, 100, 70, 100, 82, 58, 38, 22];

/** How high the bars around a speaker stand, in percent. */
export function levelBars(
  speaker: Pick<VoiceRosterEntry, 'isActiveSpeaker' | 'audioLevel'> | null,
): number[] {
  const level = speaker?.isActiveSpeaker ? clamp(speaker.audioLevel || 0, 0, 1) : 0;
  return BASES.map(base => Math.round(12 + base * 0.68 * level));
}
