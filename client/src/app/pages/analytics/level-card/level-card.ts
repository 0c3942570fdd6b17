/*
 * Shows the student's level progress and total study time, derived from two inputs of the parent.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { AnalyticsStats } from '#contract/analytics';
import type { GamificationProgress } from '#contract/gamification';
import { clamp } from '#contract/rules/clamp';
import { Xp } from '#app/shared/widgets/xp/xp';
import { totalStudyHours } from '../figures';

@Component({
  selector: 'app-level-card',
  imports: [Xp],
  templateUrl: './level-card.html',
  styleUrl: './level-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class LevelCard {
  readonly stats = input.required<AnalyticsStats>();
  /**
   * Must be passed, but may be null; the progress then counts as 0. Values outside the range are
   * clamped, so 1.2 becomes 1.
   */
  readonly progress = input.required<GamificationProgress | null>();
  /** From 0 to 1. */
  protected readonly xpProgress = computed(() => clamp(this.progress()?.levelProgress ?? 0, 0, 1));
  /**
   * Full hours from one hour on: 150 minutes read `2h`.
   */
  protected readonly totalStudyHours = computed(() => totalStudyHours(this.stats().totalStudyMinutes));
}
