/*
 * Builds the list of people in a call from the participants and the current speakers, and picks
 * the one to put in front. Whoever has left or been removed is dropped first, then the mute and
 * speaking flags are worked out, and last the list is sorted.
 */
import type { VoiceParticipantInfo } from '#contract/voice';
import type { Speaker } from './media/voice-media-engine';

/** One person in the call, as the page shows them. */
export interface VoiceRosterEntry extends VoiceParticipantInfo {
  isSelf: boolean;
  isActiveSpeaker: boolean;
  /** From 0 to 1. */
  audioLevel: number;
}

export const isPresent = ({ status }: VoiceParticipantInfo) => status !== 'left' && status !== 'removed';

/** Moderators first, then speakers, each by name. */
export function listRoster(
  participants: VoiceParticipantInfo[],
  speakers: Speaker[],
  self: { userId: string | undefined; muted: boolean },
): VoiceRosterEntry[] {
  return participants
    .filter(isPresent)
    .map(one => {
      const isSelf = one.userId === self.userId;
      // The user's own mute comes from the caller, not from the participant's record, but a forced
      // mute still counts.
      const isMuted = isSelf ? self.muted || one.isForceMuted : one.isMuted;
      const speaker = speakers.find(({ identity }) => identity === one.identity);
      return {
        ...one,
        isSelf,
        isMuted,
        isActiveSpeaker: !!speaker && !isMuted,
        audioLevel: speaker?.audioLevel ?? 0,
      };
    })
    .sort(compareRoster);
}

/** The loudest, else whoever leads the call. */
export function findActiveSpeaker(roster: VoiceRosterEntry[]): VoiceRosterEntry | null {
  const speaking = roster.filter(one => one.isActiveSpeaker);
  // With equal levels the earlier in the list stays.
  if (speaking.length) return speaking.reduce((best, one) => (one.audioLevel > best.audioLevel ? one : best));
  return roster.find(({ role }) => role === 'moderator') ?? roster[0] ?? null;
}

const persian = new Intl.Collator('fa');
const rankOf = (role: string) => (role === 'moderator' ? 0 : role === 'speaker' ? 1 : 2);

/**
 * Names decide only within equal ranks. The collator puts پ right after ب, where a plain
 * comparison would put it after و.
 */
function compareRoster(one: VoiceRosterEntry, other: VoiceRosterEntry): number {
  return rankOf(one.role) - rankOf(other.role) || persian.compare(one.displayName, other.displayName);
}
