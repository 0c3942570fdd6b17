import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { Challenge, ChallengeProgress } from '#contract/arena';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Xp } from '#app/shared/widgets/xp/xp';
import { personTint } from '../arena-rules';
import { ArenaGlyph } from '../widgets/glyph';
import { battleShare, remainingTimeLabel } from './battle-rules';

/** A running battle: a rope between two people, and the pen dot is its knot. Without a battle, a placeholder. */
@Component({
  selector: 'lb-battle-card',
  imports: [Fa, ArenaGlyph, Icon, ProfileAvatar, Xp],
  templateUrl: './battle-card.html',
  styleUrl: './battle-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card', '[style.--i]': 'position()', '[attr.aria-hidden]': '!challenge() || null' },
})
export class BattleCard {
  readonly challenge = input<Challenge | null>(null);
  /** Null: it could not be had. Undefined: no answer yet. */
  readonly progress = input<ChallengeProgress | null>();
  readonly position = input(0);

  protected readonly percent = computed(() => battleShare(this.progress()));
  protected readonly remaining = computed(() => remainingTimeLabel(this.challenge()?.endAt));
  /** What a timer still reports may count, so the result comes later. */
  protected readonly hasEnded = computed(() => Date.parse(this.challenge()?.endAt ?? '') <= Date.now());
  /** The challenger first. */
  protected readonly sides = computed(() => {
    const battle = this.challenge();
    if (!battle) return [];
    const progress = this.progress();
    return [
      {
        side: 'challenger',
        name: battle.challengerFirstName,
        picture: battle.challengerAvatarUrl,
        tint: personTint(battle.challengerId),
        xp: progress?.challengerXp ?? null,
        leads: this.percent() > 50,
      },
      {
        side: 'challenged',
        name: battle.challengedFirstName,
        picture: battle.challengedAvatarUrl,
        tint: personTint(battle.challengedId),
        xp: progress?.challengedXp ?? null,
        leads: this.percent() < 50,
      },
    ];
  });
}
