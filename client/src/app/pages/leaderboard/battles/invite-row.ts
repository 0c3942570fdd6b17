/*
 * Shows one pending invitation and serves both directions with the same markup. The mode decides
 * whose name, picture and tint appear and whether the card is golden. An answer leaves through the
 * accept and reject outputs as a string, and the busy state comes in from the parent.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { Challenge } from '#contract/arena';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { personTint } from '../arena-rules';

/** An invitation that waits for an answer: the student's own one, or somebody else's. */
@Component({
  selector: 'lb-invite-row',
  imports: [Fa, ProfileAvatar, UiButton],
  templateUrl: './invite-row.html',
  styleUrl: './battle-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card', '[class.golden]': "mode() === 'sent'", '[style.--i]': 'position()' },
})
export class InviteRow {
  readonly challenge = input.required<Challenge>();
  readonly mode = input.required<'received' | 'sent'>();
  readonly busy = input(false);
  readonly position = input(0);
  readonly accept = output<string>();
  readonly reject = output<string>();

  /**
   * The row shows the other side: the challenger of a received invitation, the challenged one of a
   * sent one. This goes by the mode and not by the battle's isMe, so the parent must pass the mode
   * that fits the challenge.
   */
  protected readonly person = computed(() => {
    const battle = this.challenge();
    return this.mode() === 'received'
      ? {
          name: battle.challengerFirstName,
          picture: battle.challengerAvatarUrl,
          tint: personTint(battle.challengerId),
        }
      : {
          name: battle.challengedFirstName,
          picture: battle.challengedAvatarUrl,
          tint: personTint(battle.challengedId),
        };
  });
}
