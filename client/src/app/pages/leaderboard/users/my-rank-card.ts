import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { MyRankSummary } from '#contract/arena';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { Fa } from '#app/shared/persian/fa';
import { SeasonFx } from '#app/shared/season/season-fx';
import { SeasonScope } from '#app/shared/season/season-scope';
import { Xp } from '#app/shared/widgets/xp/xp';
import { hoursMinutesLabel } from '../arena-rules';

/** The student's own place and figures. It leads to the own profile. */
@Component({
  selector: 'lb-my-rank-card',
  imports: [Fa, RouterLink, SeasonFx, SeasonScope, Xp],
  templateUrl: './my-rank-card.html',
  styleUrl: './my-rank-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MyRankCard {
  /** Of all time, whatever period the board shows. */
  readonly progress = input<MyRankSummary | null>(null);
  readonly status = input<'loading' | 'ready' | 'error'>('loading');
  readonly rank = input<number | null>(null);
  readonly rankPending = input(false);
  readonly name = input('شما');

  protected readonly pending = computed(() => this.rankPending() || this.status() === 'loading');
  // A new rank or new figures count up anew, so both are read here.
  private readonly rankRamp = animatedProgress(() => !this.rankPending() && this.rank() !== null);
  private readonly statsRamp = animatedProgress(() => this.progress() !== null);
  protected readonly shownRank = computed(() => Math.round((this.rank() ?? 0) * this.rankRamp()));
  protected readonly shownXp = computed(() => Math.round((this.progress()?.totalXp ?? 0) * this.statsRamp()));
  protected readonly shownHours = computed(() =>
    hoursMinutesLabel((this.progress()?.totalStudyMinutes ?? 0) * this.statsRamp()),
  );
}
