/*
 * Sets out the first three entries and emits the one that is opened. A single animated factor
 * multiplies both XP and study minutes, so all the figures grow together. It depends on loading
 * and busy, so figures count up when neither holds any more.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { LeaderboardEntry } from '#contract/arena';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { Fa } from '#app/shared/persian/fa';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Xp } from '#app/shared/widgets/xp/xp';
import { hoursMinutesLabel, personTint } from '../arena-rules';
import { ArenaGlyph } from '../widgets/glyph';

const GOLD = 'linear-gradient(135deg, #ffe3b0, #f0ad45)';

/** The first three, whose figures count up when they come. */
@Component({
  selector: 'lb-podium',
  imports: [Fa, ArenaGlyph, ProfileAvatar, Xp],
  templateUrl: './podium.html',
  styleUrl: './podium.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.busy]': 'busy()' },
})
export class Podium {
  readonly entries = input<readonly LeaderboardEntry[]>([]);
  readonly loading = input(false);
  readonly busy = input(false);
  readonly open = output<LeaderboardEntry>();

  private readonly ramp = animatedProgress(() => !this.loading() && !this.busy());
  /** From right to left. */
  protected readonly columns = computed(() =>
    [2, 1, 3].map(place => ({ place, entry: this.entries()[place - 1] ?? null })),
  );

  /**
   * Only the first place has a fixed colour; the others take theirs from the user's id.
   */
  protected tintOf(place: number, { userId }: LeaderboardEntry) {
    return place === 1 ? GOLD : personTint(userId);
  }

  protected xpOf({ totalXp }: LeaderboardEntry) {
    // The factor yields fractions, hence the rounding: 1250 XP at 0.5 shows as 625.
    return Math.round(totalXp * this.ramp());
  }

  protected hoursOf({ totalStudyMinutes }: LeaderboardEntry) {
    return hoursMinutesLabel(totalStudyMinutes * this.ramp());
  }

  /**
   * Unlike hoursOf, this leaves the factor out, so the label is the final one even while the
   * figures still count.
   */
  protected fullHoursOf({ totalStudyMinutes }: LeaderboardEntry) {
    return hoursMinutesLabel(totalStudyMinutes);
  }
}
