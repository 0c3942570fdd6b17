/*
 * Shows the leading figures of the statistics it is given, worded by the shared helpers and
 * recomputed when the input changes.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { AnalyticsStats } from '#contract/analytics';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Xp } from '#app/shared/widgets/xp/xp';
import { decimal, streakMessage, todayDisplay } from '../figures';

@Component({
  selector: 'app-analytics-headlines',
  imports: [Icon, Xp],
  templateUrl: './headlines.html',
  styleUrl: './headlines.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class Headlines {
  readonly stats = input.required<AnalyticsStats>();
  /**
   * One decimal place at least and at most, so 12 hours read `12.0`.
   */
  protected readonly totalHours = computed(() => decimal(this.stats().totalHours, 1, 1));
  /**
   * Inside the class the bare name is the imported function; the signal of the same name is
   * reached through `this`.
   */
  protected readonly todayDisplay = computed(() => todayDisplay(this.stats().todayMinutes));
  protected readonly streakMessage = computed(() => streakMessage(this.stats().currentStreak));
}
