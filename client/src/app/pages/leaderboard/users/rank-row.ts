import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { LeaderboardEntry } from '#contract/arena';
import { Fa } from '#app/shared/persian/fa';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Xp } from '#app/shared/widgets/xp/xp';
import { personTint, shareOf } from '../arena-rules';

const HOT_RANKS = 10;
const LAST_STEP = 6;

/** One student of the board, on a band as long as the share of the best one's XP. Without an entry, a placeholder. */
@Component({
  selector: 'lb-rank-row',
  imports: [Fa, ProfileAvatar, Xp],
  templateUrl: './rank-row.html',
  styleUrl: './rank-row.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RankRow {
  readonly entry = input<LeaderboardEntry | null>(null);
  /** The XP of the first rank. */
  readonly best = input(0);
  readonly position = input(0);
  /** What is missing to the next rank. */
  readonly gap = input<string | null>(null);
  readonly open = output<LeaderboardEntry>();

  protected readonly step = computed(() => Math.min(this.position(), LAST_STEP) + 2);
  protected readonly isHot = computed(() => (this.entry()?.rank ?? HOT_RANKS + 1) <= HOT_RANKS);
  protected readonly tint = computed(() => personTint(this.entry()?.userId ?? ''));
  protected readonly fullName = computed(() => {
    const { firstName, lastName } = this.entry() ?? {};
    return `${firstName ?? ''} ${lastName ?? ''}`.trim();
  });
  protected readonly note = computed(() => this.gap() ?? this.entry()?.field ?? this.entry()?.grade ?? null);
  protected readonly share = computed(() => shareOf(this.entry()?.totalXp ?? 0, this.best()));
}
