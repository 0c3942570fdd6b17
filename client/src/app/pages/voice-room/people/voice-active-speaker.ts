/*
 * Shows the speaker it is given, or nobody, and works out the bars again whenever that entry
 * changes. The host classes follow compact and isActiveSpeaker.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { levelBars } from './level-bars';

/** Whoever speaks, with their voice around their picture. */
@Component({
  selector: 'voice-active-speaker',
  imports: [Icon, ProfileAvatar],
  templateUrl: './voice-active-speaker.html',
  styleUrl: './voice-active-speaker.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.compact]': 'compact()', '[class.talking]': 'speaker()?.isActiveSpeaker' },
})
export class VoiceActiveSpeaker {
  readonly compact = input(false);
  readonly speaker = input<VoiceRosterEntry | null>(null);
  /**
   * Without an active speaker the level is 0 and all eleven bars rest at 12 percent. At level 0.5
   * the tallest ones reach 12 + 100 * 0.68 * 0.5 = 46.
   */
  protected readonly bars = computed(() => levelBars(this.speaker()));
}
