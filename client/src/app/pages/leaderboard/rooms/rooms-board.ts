/*
 * Lists the rooms held in the store's tribes section. Until data has come the list is empty, and
 * the status tells loading apart from a list that is truly empty.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { ArenaStore } from '../arena-store';
import { State } from '../widgets/state';
import { RoomRankCard } from './room-rank-card';

@Component({
  selector: 'lb-rooms-board',
  imports: [RoomRankCard, State],
  templateUrl: './rooms-board.html',
  styleUrl: './rooms-board.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomsBoard {
  protected readonly store = inject(ArenaStore);
  protected readonly section = this.store.tribes;
  protected readonly loading = computed(() => this.section.status() === 'loading');
  protected readonly rooms = computed(() => this.section.data() ?? []);
  /**
   * The first room counts as the best, which relies on the data coming in order of study minutes.
   */
  protected readonly best = computed(() => this.rooms()[0]?.totalStudyMinutes ?? 0);
  protected readonly placeholders = [0, 1, 2, 3, 4];
}
