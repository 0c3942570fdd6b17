/*
 * Offers three ways out for a report: printing it in full, printing a comparison of saved ones,
 * and drawing a picture. For a comparison the picked ids are sent to the server, the answer goes
 * into compared, timeline and latestSuggestions follow from it, and the sheet is printed after the
 * next render. A picture is held as an object address in storyUrl, which this component has to
 * release when it is replaced or the component is destroyed.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { TavikEndpoints, TavikReport, TavikSnapshot } from '#contract/tavik';
import { loading } from '#app/core/api/loading';
import { saving } from '#app/core/api/saving';
import { serverApi } from '#app/core/api/server-api';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ReportPickList } from '../report/pick-list';
import { ReportPicks } from '../report/report-picks';
import { REPORT_DAYS } from '../report/report-store';
import { buildSnapshotTimeline } from '../report/timeline';
import { CompareSheet } from './compare-sheet';
import { FullSheet } from './full-sheet';
import { printSheet } from './print-sheet';
import { ReportStoryRenderer } from './report-story-renderer';
import { SheetOfPaper } from './sheet-of-paper';

/**
 * The list is fetched as a single page, so reports beyond the first 50 can't be picked, not by
 * pickAll either.
 */
const LISTED = 50;
const PICKED_AT_FIRST = 4;

/** Takes the report out of the app: on paper, compared with earlier ones, or as a picture. */
@Component({
  selector: 'app-tavik-export',
  imports: [CompareSheet, Fa, FullSheet, Icon, ReportPickList, SheetOfPaper, UiButton],
  templateUrl: './export-tab.html',
  styleUrl: './export-tab.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ExportTab {
  readonly report = input<TavikReport | null>(null);
  readonly days = input(REPORT_DAYS);

  private readonly ask = serverApi<TavikEndpoints>();
  private readonly injector = inject(Injector);
  private readonly stories = inject(ReportStoryRenderer);
  private readonly user = inject(AuthSessionService).user;
  /**
   * Reads the host element in place of the component instance, because printSheet moves a DOM
   * element.
   */
  private readonly fullSheet = viewChild.required<unknown, ElementRef<HTMLElement>>('fullSheet', {
    read: ElementRef,
  });
  private readonly compareSheet = viewChild.required<unknown, ElementRef<HTMLElement>>('compareSheet', {
    read: ElementRef,
  });

  /**
   * A user without any name gives an empty string, not the general word for a student; that word
   * stands in when there is no user.
   */
  protected readonly studentName = computed(() => {
    const user = this.user();
    return user ? `${user.firstName ?? ''} ${user.lastName ?? ''}`.trim() : 'دانش‌آموز';
  });

  protected readonly list = loading({
    ask: () => this.ask('GET /tavik/reports', { query: { page: 1, pageSize: LISTED } }),
  });
  protected readonly snaps = computed(() => this.list.data()?.items ?? []);
  protected readonly picks = new ReportPicks();
  protected readonly comparing = saving();
  protected readonly compared = signal<TavikSnapshot[] | null>(null);
  /**
   * One report has nothing to be compared with, so the timeline stays null below two.
   */
  protected readonly timeline = computed(() => {
    const compared = this.compared();
    return compared && compared.length > 1 ? buildSnapshotTimeline(compared) : null;
  });
  /**
   * Sorts a copy, since sort works in place and would change the array inside the signal. The
   * times are compared as text, which puts the newest first as long as they share one sortable
   * format. At most five suggestions of that report are kept.
   */
  protected readonly latestSuggestions = computed(() => {
    const sorted = [...(this.compared() ?? [])].sort((one, other) =>
      one.generatedAtUtc < other.generatedAtUtc ? 1 : -1,
    );
    return sorted[0]?.report.suggestions.slice(0, 5) ?? [];
  });

  protected readonly storyName = 'ketavo-tavik-summary.png';
  protected readonly storyUrl = signal<string | null>(null);
  protected readonly storyBusy = signal(false);
  protected readonly storyError = signal('');
  /**
   * Tells makeStory, which may still be waiting, that the component has been destroyed.
   */
  private isGone = false;

  constructor() {
    // Runs again when the list brings new items, and then replaces what the reader had picked with
    // the first four.
    effect(() =>
      this.picks.set(
        this.snaps()
          .slice(0, PICKED_AT_FIRST)
          .map(({ id }) => id),
      ),
    );
    inject(DestroyRef).onDestroy(() => {
      this.isGone = true;
      this.revoke();
    });
  }

  protected pickAll() {
    this.picks.set(this.snaps().map(({ id }) => id));
  }

  protected printFull() {
    if (this.report()) printSheet(this.fullSheet().nativeElement);
  }

  /**
   * Does nothing with fewer than two picks, for which timeline would be null.
   */
  protected printCompare() {
    const ids = [...this.picks.ids()];
    if (ids.length < 2) return;
    this.comparing.run(this.ask('GET /tavik/reports/compare', { query: { ids } }), {
      done: snapshots => {
        // The callback runs outside an injection context, so afterNextRender needs the injector
        // passed to it. Printing at once would put the sheet on paper as it was before this
        // change.
        this.compared.set(snapshots);
        // The sheet shows them only after this.
        afterNextRender(() => printSheet(this.compareSheet().nativeElement), { injector: this.injector });
      },
      fallback: 'گزارش مقایسه‌ای آماده نشد. یک بار دیگر امتحان کن.',
    });
  }

  /**
   * A second call while a picture is being drawn is ignored. The old picture is released before
   * the new one is made, so after a failure there is none, just the error.
   */
  protected async makeStory() {
    const report = this.report();
    if (!report || this.storyBusy()) return;
    this.storyBusy.set(true);
    this.storyError.set('');
    this.revoke();
    try {
      const { url } = await this.stories.generate({
        fullName: this.studentName(),
        headline: report.headline,
        metrics: report.metrics.slice(0, 4).map(({ label, value, unit }) => {
          // The trim removes the space that is left when the unit is empty: '12 ' becomes '12'.
          return { label, value: `${value} ${unit}`.trim() };
        }),
        suggestions: report.suggestions,
        days: this.days(),
      });
      // After destruction the cleanup has run already and nobody would release this address later,
      // so it is released here at once.
      if (this.isGone) URL.revokeObjectURL(url);
      else this.storyUrl.set(url);
    } catch {
      this.storyError.set('ساخت تصویر ممکن نشد. یک بار دیگر امتحان کن.');
    } finally {
      this.storyBusy.set(false);
    }
  }

  private revoke() {
    // Releases the address and forgets it together, so storyUrl doesn't keep pointing at a picture
    // that is gone.
    const url = this.storyUrl();
    if (url) URL.revokeObjectURL(url);
    this.storyUrl.set(null);
  }
}
