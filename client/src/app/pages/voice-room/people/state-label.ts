/*
 * Describes in one Persian phrase what a member is doing; the first state that matches wins.
 */
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';

export function stateLabel(entry: VoiceRosterEntry): string {
  // Speech is checked first, so an entry that is both speaking and muted reads as speaking.
  if (entry.isActiveSpeaker) return 'در حال صحبت';
  if (entry.isForceMuted) return entry.isSelf ? 'بی‌صدا شده‌اید' : 'بی‌صدا شده';
  if (entry.isMuted) return 'بی‌صدا';
  return entry.role === 'listener' ? 'شنونده' : 'ساکت';
}
