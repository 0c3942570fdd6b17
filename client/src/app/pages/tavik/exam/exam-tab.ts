/*
 * Moves one tab between three states: a form with a page of earlier exams, a running exam, and a
 * result. An exam comes from create, which has a new one written, or from open, which fetches an
 * earlier one, and both pass it to begin. There running is filled and result emptied, while
 * showResult does the opposite, so the two are not set together. The list is loaded by page and
 * asked for again after a new exam or a result.
 */
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import type { TavikEndpoints, TavikExam, TavikExamAttempt, TavikExamSummary } from '#contract/tavik';
import { toPersianDigits } from '#contract/rules/digits';
import { isUnauthorized } from '#app/core/api/error-message';
import { loading } from '#app/core/api/loading';
import { saving } from '#app/core/api/saving';
import { serverApi } from '#app/core/api/server-api';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Select } from '#app/shared/forms/select/select';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { WritingProgress } from '../writing-progress/writing-progress';
import { ExamResult } from './exam-result';
import { ExamRun } from './exam-run';

const PAGE_SIZE = 10;
/** In ms: a model may need a minute. */
const WRITING_TIMEOUT_MS = 75_000;
const examSteps = [
  'درس‌هایی که خوانده‌ای را مرور می‌کنم',
  'سؤال‌ها را می‌نویسم',
  'گزینه‌های غلطِ باورپذیر می‌سازم',
  'پاسخ‌ها را دوباره چک می‌کنم',
];

/** Exams that the coach writes: a new one, those from before, the one being taken, and its result. */
@Component({
  selector: 'app-tavik-exam',
  imports: [ExamResult, ExamRun, Fa, Field, FieldControl, Icon, Select, UiButton, WritingProgress],
  templateUrl: './exam-tab.html',
  styleUrls: ['../panel.css', './exam-tab.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'tabpanel', id: 'panel-exam', 'aria-labelledby': 'tab-exam' },
})
export class ExamTab {
  private readonly ask = serverApi<TavikEndpoints>();

  protected readonly subject = signal('');
  protected readonly count = signal(10);
  /**
   * The labels have Persian digits, while the values stay numbers and can go into the request as
   * they are.
   */
  protected readonly counts = [5, 10, 15, 20].map(value => ({ value, label: toPersianDigits(value) }));
  protected readonly steps = examSteps;

  protected readonly page = signal(1);
  protected readonly list = loading({
    question: () => this.page(),
    ask: page => this.ask('GET /tavik/exams', { query: { page, pageSize: PAGE_SIZE } }),
    isEmpty: ({ items }) => !items.length,
    fallback: 'فهرست آزمون‌ها نیامد.',
  });
  /**
   * Without data the total counts as 0, and the maximum keeps the answer at one page. With 21
   * exams, 21 / 10 rounds up to 3 pages.
   */
  protected readonly totalPages = computed(() =>
    Math.max(1, Math.ceil((this.list.data()?.total ?? 0) / PAGE_SIZE)),
  );

  protected readonly creating = saving();
  protected readonly opening = saving();
  /**
   * A failure to open an exam hides one of the list, so reload has to clear the first before it
   * asks again.
   */
  protected readonly listError = computed(() => this.opening.error() || this.list.error());

  protected readonly running = signal<TavikExam | null>(null);
  /** So many questions were asked for; null for an exam from before. */
  protected readonly requestedCount = signal<number | null>(null);
  protected readonly result = signal<{ exam: TavikExam; attempt: TavikExamAttempt } | null>(null);

  protected create() {
    // Read once, before the request: if the reader changes the form while the exam is written,
    // begin still gets the count that was sent. A subject of nothing but spaces becomes null.
    const body = { subject: this.subject().trim() || null, questionCount: this.count() };
    this.creating.run(this.ask('POST /tavik/exams', { body, timeout: WRITING_TIMEOUT_MS }), {
      done: exam => {
        // An exam that comes late must not end the one that is being taken meanwhile.
        if (!this.running() && !this.result()) this.begin(exam, body.questionCount);
        // A new exam leads back to page 1. Page 1 may be in view already, and then setting the
        // signal changes nothing, so the list is reloaded explicitly as well.
        this.page.set(1);
        this.list.reload();
      },
      fallback: 'ساخت آزمون ممکن نشد. کمی بعد دوباره امتحان کن.',
    });
  }

  protected open({ id }: TavikExamSummary) {
    this.opening.cancel(); // the last one chosen counts
    this.opening.run(this.ask('GET /tavik/exams/:id', { path: { id } }), {
      done: exam => this.begin(exam),
      failed: isUnauthorized,
      fallback: 'این آزمون باز نشد.',
    });
  }

  /**
   * Cancels a pending open first, because its answer would replace the exam that starts here.
   * Without a second argument requestedCount becomes null, which also removes the number left by
   * an exam created before.
   */
  protected begin(exam: TavikExam, wished: number | null = null) {
    this.opening.cancel();
    this.opening.clear();
    this.result.set(null);
    this.requestedCount.set(wished);
    this.running.set(exam);
  }

  /**
   * Takes the exam along with the attempt, since running no longer holds it afterwards. The list
   * was loaded before this attempt, so it is asked for again.
   */
  protected showResult(exam: TavikExam, attempt: TavikExamAttempt) {
    this.running.set(null);
    this.result.set({ exam, attempt });
    this.list.reload();
  }

  protected reload() {
    this.opening.clear();
    this.list.reload();
  }

  protected readonly date = formatJalaliDate;
}
