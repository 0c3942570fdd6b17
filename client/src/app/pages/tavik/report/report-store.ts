import { computed, Injectable, signal } from '@angular/core';
import type { TavikEndpoints, TavikSnapshot } from '#contract/tavik';
import { loading } from '#app/core/api/loading';
import { serverApi } from '#app/core/api/server-api';

export const REPORT_DAYS = 30;
/** In ms: a model may need a minute for the words. */
export const WRITING_TIMEOUT_MS = 75_000;

/** The report in view: that of the past days, or a saved one in its place. Lives as long as the coach's page. */
@Injectable()
export class ReportStore {
  private readonly ask = serverApi<TavikEndpoints>();
  private readonly live = loading({
    lazy: true,
    ask: () => this.ask('GET /tavik/report', { query: { days: REPORT_DAYS }, timeout: WRITING_TIMEOUT_MS }),
    fallback: 'گزارش ساخته نشد. کمی بعد دوباره امتحان کن.',
  });
  private readonly _saved = signal<TavikSnapshot | null>(null);
  private isAsked = false;

  /** Null while the live report is in view. */
  readonly saved = this._saved.asReadonly();
  readonly report = computed(() => this.saved()?.report ?? this.live.data() ?? null);
  readonly days = computed(() => this.saved()?.days ?? REPORT_DAYS);
  readonly isLoading = computed(() => !this.saved() && this.live.busy());
  readonly error = computed(() => (this.saved() ? '' : this.live.error()));

  /** Writes the first report. Only the student asks for another one. */
  ensure() {
    if (!this.isAsked) this.load();
  }

  load() {
    this.isAsked = true;
    this._saved.set(null);
    this.live.reload();
  }

  show(saved: TavikSnapshot) {
    this._saved.set(saved);
  }

  backToToday() {
    this._saved.set(null);
    if (!this.report()) this.load();
  }
}

export const reportSteps = [
  'جلسه‌های مطالعه‌ات را مرور می‌کنم',
  'روندت را با هفته‌ی قبل مقایسه می‌کنم',
  'قوت‌ها و جاماندگی‌هایت را پیدا می‌کنم',
  'پیشنهادهایم را برایت می‌نویسم',
];
