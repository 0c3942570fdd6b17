/*
 * Presents the members it is given, with pictures that shrink as the call grows, and reports the
 * one that was selected. It filters nobody itself: the page takes the active speaker out before it
 * binds the list.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { VoiceIcon } from '../voice-icon';
import { stateLabel } from './state-label';

/** Everybody but the one in the spotlight. */
@Component({
  selector: 'voice-participant-grid',
  imports: [Icon, ProfileAvatar, VoiceIcon],
  templateUrl: './voice-participant-grid.html',
  styleUrl: './voice-participant-grid.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.compact]': 'compact()' },
})
export class VoiceParticipantGrid {
  readonly compact = input(false);
  readonly participants = input<VoiceRosterEntry[]>([]);
  readonly canModerate = input(false);
  // eslint-disable-next-line @angular-eslint/no-output-native -- there is nothing to type in here
  readonly select = output<VoiceRosterEntry>();

  /**
   * Up to 6 members get 72, 7 to 12 get 52, and from 13 on it is 44. A compact layout lowers 72 to
   * 52 and changes nothing for larger calls.
   */
  protected readonly avatarSize = computed(() => {
    const { length } = this.participants();
    if (length > 12) return 44;
    return length > 6 || this.compact() ? 52 : 72;
  });
  protected readonly stateLabel = stateLabel;

  protected nameOf(entry: VoiceRosterEntry): string {
    const name = `${entry.displayName} — ${stateLabel(entry)}`;
    // The hint about managing is left off the moderator's own entry, as the page doesn't offer
    // that one for moderation either.
    return this.canModerate() && !entry.isSelf ? `${name}. مدیریت این عضو` : name;
  }
}
