/*
 * Presents the student's battles out of the ArenaStore it injects, keeping no data of its own.
 * Loading and emptiness are derived from the status of the challenges section and from the store's
 * lists, and the create output tells the parent without any payload.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ArenaStore } from '../arena-store';
import { State } from '../widgets/state';
import { BattleCard } from './battle-card';
import { DoneCard } from './done-card';
import { InviteRow } from './invite-row';

@Component({
  selector: 'lb-battles-board',
  imports: [BattleCard, DoneCard, Icon, InviteRow, State, UiButton],
  templateUrl: './battles-board.html',
  styleUrl: './battles-board.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BattlesBoard {
  protected readonly store = inject(ArenaStore);
  readonly create = output();

  protected readonly section = this.store.challenges;
  protected readonly loading = computed(() => this.section.status() === 'loading');
  /**
   * Empty lists alone prove nothing while the section is loading or has failed, so the status must
   * be ready as well.
   */
  protected readonly empty = computed(() => {
    const { active, received, sent, completed } = this.store;
    const shown = [active(), received(), sent(), completed()].flat();
    return this.section.status() === 'ready' && shown.length === 0;
  });
}
