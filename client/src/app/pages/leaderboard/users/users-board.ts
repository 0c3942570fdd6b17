/*
 * Divides the store's top list between the podium and the rows beneath it. Both halves and the
 * best XP are derived from the same list, so a new period or a refresh changes them together. An
 * opened entry is passed on to the parent, which decides where to go.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import type { LeaderboardEntry } from '#contract/arena';
import { toPersianDigits } from '#contract/rules/digits';
import { Fa } from '#app/shared/persian/fa';
import { formatCount } from '#app/shared/persian/numbers';
import { ArenaStore } from '../arena-store';
import { State } from '../widgets/state';
import { Podium } from './podium';
import { RankRow } from './rank-row';

const ON_PODIUM = 3;

@Component({
  selector: 'lb-users-board',
  imports: [Fa, Podium, RankRow, State],
  templateUrl: './users-board.html',
  styleUrl: './users-board.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class UsersBoard {
  protected readonly store = inject(ArenaStore);
  readonly open = output<LeaderboardEntry>();

  protected readonly section = this.store.users;
  protected readonly loading = computed(() => this.section.status() === 'loading');
  protected readonly first = computed(() => this.store.top().slice(0, ON_PODIUM));
  /**
   * Five entries leave two for the rows; three or fewer leave none.
   */
  protected readonly ranked = computed(() => this.store.top().slice(ON_PODIUM));
  /**
   * This is taken from the whole list, so the rows are measured against the first rank although it
   * stands on the podium.
   */
  protected readonly best = computed(() => this.store.top()[0]?.totalXp ?? 0);
  protected readonly placeholders = [0, 1, 2, 3, 4];

  protected gapText({ isMe }: LeaderboardEntry): string | null {
    // Only the student's own row gets a text. The result must be null otherwise, since RankRow
    // falls back to the field or grade only on null or undefined, not on an empty string.
    const gap = isMe && this.store.gap();
    return gap ? `${formatCount(gap.points)} امتیاز تا رتبه ${toPersianDigits(gap.rank)}` : null;
  }
}
