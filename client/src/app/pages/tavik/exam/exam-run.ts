import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import type { TavikEndpoints, TavikExam, TavikExamAttempt } from '#contract/tavik';
import { toPersianDigits } from '#contract/rules/digits';
import { saving } from '#app/core/api/saving';
import { serverApi } from '#app/core/api/server-api';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';

/** An exam being taken, one question at a time. Its answers live as long as it is shown. */
@Component({
  selector: 'app-exam-run',
  imports: [Fa, UiButton],
  templateUrl: './exam-run.html',
  styleUrl: './exam-run.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { tabindex: '-1', 'data-undisturbed': '' },
})
export class ExamRun {
  readonly exam = input.required<TavikExam>();
  /** So many questions were asked for, where that is known. */
  readonly requestedCount = input<number | null>(null);
  readonly left = output();
  readonly graded = output<TavikExamAttempt>();

  private readonly ask = serverApi<TavikEndpoints>();
  private readonly startedAt = Date.now(); // time in the background counts
  /** From the first try to hand these answers in: with another time, a second try would count as another attempt. */
  private readonly durationSeconds = computed(() => {
    this.answers();
    return Math.max(0, Math.round((Date.now() - this.startedAt) / 1000));
  });
  protected readonly submitting = saving();

  protected readonly index = signal(0);
  /** The chosen choice of each answered question. */
  protected readonly answers = signal<ReadonlyMap<string, number>>(new Map());
  protected readonly count = computed(() => this.exam().questions.length);
  protected readonly current = computed(() => this.exam().questions[this.index()]);
  protected readonly isLast = computed(() => this.index() === this.count() - 1);
  protected readonly position = computed(
    () => `سؤال ${toPersianDigits(this.index() + 1)} از ${toPersianDigits(this.count())}`,
  );
  protected readonly unansweredList = computed(() =>
    this.exam()
      .questions.flatMap(({ id }, place) => (this.answers().has(id) ? [] : [toPersianDigits(place + 1)]))
      .join('، '),
  );
  protected readonly allAnswered = computed(() => this.count() > 0 && !this.unansweredList());

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => this.host.focus());
  }

  /** Takes the focus along, as the button that was pressed may be gone or disabled on the other question. */
  protected go(step: 1 | -1) {
    this.index.update(index => index + step);
    this.host.focus({ preventScroll: true });
  }

  protected pick(questionId: string, choiceIndex: number) {
    this.answers.update(answers => new Map(answers).set(questionId, choiceIndex));
  }

  protected submit() {
    if (!this.allAnswered()) return;
    const { id, questions } = this.exam();
    const answers = questions.map(question => {
      return { questionId: question.id, choiceIndex: this.answers().get(question.id)! };
    });
    const body = { answers, durationSeconds: this.durationSeconds() };
    this.submitting.run(this.ask('POST /tavik/exams/:id/attempts', { path: { id }, body }), {
      done: attempt => this.graded.emit(attempt),
      fallback: 'ثبت پاسخ‌ها ممکن نشد. دوباره بزن.',
    });
  }
}
