import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { ReportStore, reportSteps } from '../report/report-store';
import { WritingProgress } from '../writing-progress/writing-progress';
import { ExportTab } from './export-tab';

/** The report in view, for export, or the way to one. */
@Component({
  selector: 'app-export-panel',
  imports: [ExportTab, UiButton, WritingProgress],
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
      <p class="quiet-line">برای گرفتن خروجی، اول باید گزارشت ساخته شود.</p>
      <button ui-button type="button" class="center" (click)="store.load()">ساخت گزارش</button>
    }
  `,
  styleUrl: '../panel.css',
  styles: '.center { justify-self: center; }',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'tabpanel', id: 'panel-export', 'aria-labelledby': 'tab-export' },
})
export class ExportPanel {
  protected readonly store = inject(ReportStore);
  protected readonly steps = reportSteps;
}
