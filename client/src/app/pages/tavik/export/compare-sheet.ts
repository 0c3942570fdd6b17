/*
 * Prepares a timeline of saved reports for a printed comparison: each metric gets a direction and
 * two plots of the same values, a large and a small one. The rest are formatters for the template.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { changeText, metricText, plotPath, type SnapshotTimeline } from '../report/timeline';

/** How the numbers have moved from one saved report to the next, on paper for parents and teachers. */
@Component({
  selector: 'app-compare-sheet',
  imports: [Fa],
  templateUrl: './compare-sheet.html',
  styleUrl: './compare-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CompareSheet {
  readonly timeline = input.required<SnapshotTimeline>();
  /** Of the latest report. */
  readonly suggestions = input.required<readonly string[]>();
  readonly studentName = input.required<string>();

  /**
   * A change of 0 and a missing one both give an empty direction; 3 gives 'up' and -3 gives
   * 'down'.
   */
  protected readonly metrics = computed(() =>
    this.timeline().metrics.map(metric => ({
      ...metric,
      direction: metric.change ? (metric.change > 0 ? 'up' : 'down') : '',
      plot: plotPath(metric.values, 300, 120, 16),
      spark: plotPath(metric.values, 120, 30, 4).line,
    })),
  );
  protected readonly text = metricText;
  protected readonly total = changeText;
  /**
   * Drops the sign, because word tells the direction: -12 is formatted as 12, with the word for a
   * decrease.
   */
  protected readonly percent = (change: number) => metricText(Math.abs(change));
  protected readonly word = (change: number) => (change > 0 ? '▲ افزایش' : change < 0 ? '▼ کاهش' : '— ثابت');
  /**
   * A function, so the date is taken when the template calls it and not when the component is
   * created.
   */
  protected readonly today = () => formatJalaliDate(new Date());
}
