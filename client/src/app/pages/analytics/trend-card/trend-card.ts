/*
 * Draws the weekly trend as bars with a total, and scrolls the chart to its latest weeks after
 * rendering.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  input,
  viewChild,
} from '@angular/core';
import type { WeeklyTrendEntry } from '#contract/analytics';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { decimal } from '../figures';
import { weeklyBars } from './weekly-bars';

@Component({
  selector: 'app-trend-card',
  imports: [EmptyState, Icon],
  templateUrl: './trend-card.html',
  styleUrls: ['../kinds.css', './trend-card.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class TrendCard {
  readonly weeklyTrend = input.required<readonly WeeklyTrendEntry[]>();
  protected readonly weeklyBars = computed(() => weeklyBars(this.weeklyTrend()));
  /**
   * Up to three decimals and no padding: 30 and 60 minutes give `90`, an empty trend gives `0`.
   */
  protected readonly totalWeeklyMinutes = computed(() =>
    decimal(
      this.weeklyTrend().reduce((sum, { minutes }) => sum + minutes, 0),
      3,
    ),
  );
  /**
   * Optional, because the element may be absent from the rendered template.
   */
  private readonly chart = viewChild<ElementRef<HTMLElement>>('chart');

  constructor() {
    // Of many weeks the latest ones are in sight first. New figures leave the student where they are.
    const weeks = computed(() => this.weeklyTrend().length);
    // Depends on the number of weeks and the chart element, not on the figures. Offsets in a
    // right-to-left scroller run from 0 into the negative, so this one overshoots and the browser
    // stops at the far left.
    afterRenderEffect(() => {
      const chart = this.chart()?.nativeElement;
      if (weeks()) chart?.scrollTo({ left: -chart.scrollWidth });
    });
  }
}
