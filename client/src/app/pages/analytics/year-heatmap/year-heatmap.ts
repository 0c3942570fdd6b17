/*
 * Shows a year of study days as a grid of weeks and brings today's part of it into view. Cells,
 * columns and month labels all derive from the Jalali year, and the entries fill in the minutes.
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
import type { HeatmapEntry } from '#contract/analytics';
import { Fa } from '#app/shared/persian/fa';
import { isoDayKey } from '#app/shared/persian/jalali';
import { buildMonthLabels, heatmapCells } from './year-grid';

/** A column for each week, a pen dot for each day. */
@Component({
  selector: 'app-year-heatmap',
  imports: [Fa],
  templateUrl: './year-heatmap.html',
  styleUrl: './year-heatmap.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class YearHeatmap {
  readonly heatmapData = input.required<readonly HeatmapEntry[]>();
  readonly jalaliYear = input.required<number>();
  protected readonly heatmapCells = computed(() => heatmapCells(this.jalaliYear(), this.heatmapData()));
  /**
   * Rounded up so that a started week gets its column: 365 cells need 53, and the 372 of 1416 need
   * 54.
   */
  protected readonly weeks = computed(() => Math.max(53, Math.ceil(this.heatmapCells().length / 7)));
  protected readonly monthLabels = computed(() => buildMonthLabels(this.jalaliYear()));
  protected readonly heatmapActiveDays = computed(
    () => this.heatmapData().filter(({ minutes }) => minutes > 0).length,
  );
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');

  constructor() {
    // On a narrow screen these days are in sight first, not those of spring. New figures move nothing.
    const share = computed(() => {
      // Built without entries on purpose: the share then doesn't depend on heatmapData, and new
      // figures don't scroll the grid.
      const cells = heatmapCells(this.jalaliYear(), []);
      return cells.findIndex(({ date }) => date === isoDayKey(new Date())) / cells.length;
    });
    afterRenderEffect(() => {
      const scroller = this.scroller().nativeElement;
      // Puts today 80 per cent of the visible width in from the right. With 300 visible of 1000
      // and a share of 0.5 this is 240 - 500 = -260. Early in the year the result is positive, and
      // a right-to-left scroller stays at its start.
      scroller.scrollTo({ left: scroller.clientWidth * 0.8 - scroller.scrollWidth * share() });
    });
  }
}
