import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { WritingProgress } from '../writing-progress/writing-progress';
import { TavikChart } from './chart/tavik-chart';
import { ReportStore, reportSteps } from './report-store';
import { TavikSnapshots } from './snapshots/tavik-snapshots';
import { arrowOf } from './timeline';

const stampFormat = new Intl.DateTimeFormat('fa-IR', { dateStyle: 'long', timeStyle: 'short' });

/** What the past days of study look like, or a saved report of an earlier time. */
@Component({
  selector: 'app-tavik-report',
  imports: [Fa, SectionState, TavikChart, TavikSnapshots, UiButton, WritingProgress],
  templateUrl: './report-tab.html',
  styleUrls: ['../panel.css', '../finding.css', './report-tab.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'tabpanel', id: 'panel-report', 'aria-labelledby': 'tab-report' },
})
export class ReportTab {
  protected readonly store = inject(ReportStore);
  protected readonly steps = reportSteps;
  protected readonly savedAt = computed(() => {
    const saved = this.store.saved();
    return saved && toPersianDigits(formatJalaliDate(saved.generatedAtUtc));
  });

  constructor() {
    this.store.ensure();
  }

  protected readonly whole = (value: number) => toPersianDigits(Math.round(value));
  protected readonly arrow = arrowOf;
  protected readonly direction = (delta: number) =>
    delta > 0 ? 'افزایش' : delta < 0 ? 'کاهش' : 'بدون تغییر';
  protected readonly stamp = (time: string) => toPersianDigits(stampFormat.format(new Date(time)));
  protected readonly size = Math.abs;
}
