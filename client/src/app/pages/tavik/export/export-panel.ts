/*
 * Picks one of three views from the state of the injected store: progress while it loads, the
 * export of its report, or an empty state whose button starts the load. Loading is tested first,
 * so when a report is loaded anew the export view is destroyed with its picks and picture, and
 * starts afresh afterwards.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ReportStore, reportSteps } from '../report/report-store';
import { WritingProgress } from '../writing-progress/writing-progress';
import { ExportTab } from './export-tab';

/** The report in view, for export, or the way to one. */
@Component({
  selector: 'app-export-panel',
  imports: [EmptyState, ExportTab, Icon, UiButton, WritingProgress],
  template: `
    @if (store.isLoading()) {
      <app-tavik-writing-progress
        label="چند لحظه با من باش؛ دارم گزارشت را برای خروجی آماده می‌کنم…"
        [steps]="steps"
        [expectedSeconds]="20"
      />
    } @else if (store.report(); as report) {
      <app-tavik-export [report]="report" [days]="store.days()" />
    } @else {
      <ui-empty-state title="برای گرفتن خروجی، اول باید گزارشت ساخته شود.">
        <app-icon icon name="analytics" />
        <button ui-button type="button" (click)="store.load()">ساخت گزارش</button>
      </ui-empty-state>
    }
  `,
  styleUrl: '../panel.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'tabpanel', id: 'panel-export', 'aria-labelledby': 'tab-export' },
})
export class ExportPanel {
  /**
   * Injected and not provided here, so the store outlives this panel and a report that it holds
   * already shows without another load.
   */
  protected readonly store = inject(ReportStore);
  protected readonly steps = reportSteps;
}
