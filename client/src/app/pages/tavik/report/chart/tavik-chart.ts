import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { TavikChart as Chart } from '#contract/tavik';
import { toPersianDigits } from '#contract/rules/digits';
import { chartGeometry, RADIUS } from './chart-geometry';

/** A chart of a report, with the same numbers as a table for those who don't see it. */
@Component({
  selector: 'app-tavik-chart',
  templateUrl: './tavik-chart.html',
  styleUrl: './tavik-chart.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TavikChart {
  readonly chart = input.required<Chart>();
  protected readonly radius = RADIUS;
  protected readonly drawn = computed(() => chartGeometry(this.chart().series));
  protected readonly whole = (value: number) => toPersianDigits(Math.round(value));
}
