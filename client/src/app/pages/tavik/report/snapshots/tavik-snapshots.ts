import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import type { TavikEndpoints, TavikSnapshot, TavikSnapshotSummary } from '#contract/tavik';
import { errorStatusOf } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { saving } from '#app/core/api/saving';
import { serverApi } from '#app/core/api/server-api';
import { withFirst } from '#app/core/api/with-first';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { TavikCompare } from '../compare/tavik-compare';
import { WRITING_TIMEOUT_MS, REPORT_DAYS } from '../report-store';
import { ReportPickList } from '../pick-list';
import { ReportPicks } from '../report-picks';

const LISTED = 50;

/** The saved reports: a new one, an old one in place of today's, or several compared. */
@Component({
  selector: 'app-tavik-snapshots',
  imports: [Fa, Icon, ReportPickList, TavikCompare, UiButton],
  templateUrl: './tavik-snapshots.html',
  styleUrl: './tavik-snapshots.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'region', class: 'card', 'aria-labelledby': 'saved-reports' },
})
export class TavikSnapshots {
  readonly days = input(REPORT_DAYS);
  readonly opened = output<TavikSnapshot>();
  readonly created = output<TavikSnapshot>();

  private readonly ask = serverApi<TavikEndpoints>();
  protected readonly list = loading({
    ask: () => this.ask('GET /tavik/reports', { query: { page: 1, pageSize: LISTED } }),
    isEmpty: ({ items }) => !items.length,
    fallback: 'گزارش‌های ذخیره‌شده باز نشد.',
  });

  protected readonly creating = saving();
  /** The last report is less than a day old, and a new one must be confirmed. */
  protected readonly confirmFresh = signal(false);
  protected readonly opening = saving();
  protected readonly openingId = signal<string | null>(null);

  protected readonly comparing = signal(false);
  protected readonly picks = new ReportPicks();
  protected readonly loadingCompare = saving();
  protected readonly compared = signal<TavikSnapshot[] | null>(null);

  protected create(confirmed = false) {
    this.clearErrors();
    const body = { days: this.days(), confirmed };
    this.creating.run(this.ask('POST /tavik/reports', { body, timeout: WRITING_TIMEOUT_MS }), {
      done: ({ snapshot }) => {
        this.confirmFresh.set(false);
        const { id, days, generatedAtUtc, report } = snapshot;
        const summary = { id, days, generatedAtUtc, headline: report.headline };
        this.list.change(({ items }) => ({ items: withFirst(items, summary) }));
        this.created.emit(snapshot);
      },
      failed: failure => {
        this.confirmFresh.set(errorStatusOf(failure) === 409);
        return this.confirmFresh();
      },
      fallback: 'گزارش ذخیره نشد. یک بار دیگر امتحان کن.',
    });
  }

  protected open({ id }: TavikSnapshotSummary) {
    this.opening.cancel(); // the last one chosen counts
    this.openingId.set(id);
    this.opening.run(this.ask('GET /tavik/reports/:id', { path: { id } }), {
      done: snapshot => {
        this.openingId.set(null);
        this.opened.emit(snapshot);
      },
      failed: () => this.openingId.set(null),
      fallback: 'این گزارش باز نشد.',
    });
  }

  protected setComparing(on: boolean) {
    this.comparing.set(on);
    this.compared.set(null);
    this.loadingCompare.cancel();
    this.clearErrors();
  }

  protected compare() {
    const ids = [...this.picks.ids()];
    if (ids.length < 2) return;
    this.clearErrors();
    this.loadingCompare.run(this.ask('GET /tavik/reports/compare', { query: { ids } }), {
      done: snapshots => this.compared.set(snapshots),
      fallback: 'مقایسه آماده نشد. یک بار دیگر امتحان کن.',
    });
  }

  private clearErrors() {
    for (const each of [this.creating, this.opening, this.loadingCompare]) each.clear();
  }

  protected readonly date = ({ generatedAtUtc }: TavikSnapshotSummary) => formatJalaliDate(generatedAtUtc);
}
