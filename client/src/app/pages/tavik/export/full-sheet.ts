/*
 * Passes a report, its number of days and the student's name to a template, along with formatters
 * for numbers, changes and the date.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { TavikReport } from '#contract/tavik';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { TavikChart } from '../report/chart/tavik-chart';
import { changeText, formatMetricNumber } from '../report/timeline';

/** A whole report on paper. */
@Component({
  selector: 'app-full-sheet',
  imports: [Fa, TavikChart],
  templateUrl: './full-sheet.html',
  styleUrl: './full-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FullSheet {
  readonly report = input.required<TavikReport>();
  readonly days = input.required<number>();
  readonly studentName = input.required<string>();
  protected readonly number = formatMetricNumber;
  protected readonly change = changeText;
  /**
   * Reads the clock at each call, so a sheet rendered again after midnight bears the new date.
   */
  protected readonly today = () => formatJalaliDate(new Date());
}
