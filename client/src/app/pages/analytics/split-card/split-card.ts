/*
 * Lays out the rows that compare measured with manual figures.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { AnalyticsStats } from '#contract/analytics';
import { splitRows } from '../figures';

/** What the app's timers measured, beside what was entered by hand. */
@Component({
  selector: 'app-split-card',
  templateUrl: './split-card.html',
  styleUrls: ['../kinds.css', './split-card.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class SplitCard {
  readonly stats = input.required<AnalyticsStats>();
  /**
   * The rows come ready worded, units included, and are rebuilt as a whole when new statistics
   * arrive.
   */
  protected readonly splitRows = computed(() => splitRows(this.stats()));
}
