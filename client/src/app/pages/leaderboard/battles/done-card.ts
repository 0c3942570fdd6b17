/*
 * Shows one finished battle, with everything derived from the challenge input. The outcome is
 * worked out first, and the title, the sign and the golden class all follow from it, so they
 * cannot contradict each other.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { Challenge } from '#contract/arena';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ArenaGlyph } from '../widgets/glyph';
import { isBattleWon, opponentName } from './battle-rules';

const titles = {
  won: 'برنده شدید!',
  draw: 'مساوی شد',
  lost: 'این بار نشد؛ دوباره امتحان کنید',
};

/** A battle that is over. */
@Component({
  selector: 'lb-done-card',
  imports: [ArenaGlyph, Icon],
  template: `
    <i class="sign">
      @if (outcome() === 'won') {
        <lb-glyph name="crown" [size]="22" />
      } @else {
        <app-icon name="handshake" [size]="20" />
      }
    </i>
    <p>
      <b>{{ title() }}</b>
      <small>در برابر {{ opponent() }}</small>
    </p>
  `,
  styleUrl: './battle-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card', '[class.golden]': "outcome() === 'won'", '[style.--i]': 'position()' },
})
export class DoneCard {
  readonly challenge = input.required<Challenge>();
  readonly position = input(0);

  /**
   * The missing winner has to be tested first, because isBattleWon is false for it too and a draw
   * would read as a loss. If the challenger won and isMe is false, the winner differs from the
   * challenged one, so the outcome is 'lost'.
   */
  protected readonly outcome = computed(() => {
    const battle = this.challenge();
    return !battle.winnerId ? 'draw' : isBattleWon(battle) ? 'won' : 'lost';
  });
  protected readonly title = computed(() => titles[this.outcome()]);
  protected readonly opponent = computed(() => opponentName(this.challenge()));
}
