import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { TavikSnapshotSummary } from '#contract/tavik';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import type { ReportPicks } from './report-picks';

/** Saved reports to tick for a comparison. */
@Component({
  selector: 'app-report-pick-list',
  imports: [Fa],
  template: `
    @for (item of items(); track item.id) {
      <label [class.active]="picks().ids().has(item.id)">
        <input
          #box
          type="checkbox"
          [checked]="picks().ids().has(item.id)"
          (change)="box.checked = picks().toggle(item.id)"
        />
        <span
          ><small>{{ date(item.generatedAtUtc) | fa }}</small
          ><b class="truncate">{{ item.headline }}</b></span
        >
      </label>
    }
  `,
  styleUrl: './pick-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ReportPickList {
  readonly items = input.required<readonly TavikSnapshotSummary[]>();
  readonly picks = input.required<ReportPicks>();
  protected readonly date = formatJalaliDate;
}
