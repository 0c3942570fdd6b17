/*
 * Shows how an attempt went: a sentence chosen by the share of right answers, and each answer
 * beside the question it belongs to. Both are computed from the inputs, so a new attempt replaces
 * them without further steps.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import type { TavikExam, TavikExamAttempt } from '#contract/tavik';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';

/** What the coach says about a result. */
export function verdict({ score, total }: Pick<TavikExamAttempt, 'score' | 'total'>): string {
  // An attempt without questions counts as 0 instead of dividing by zero. The limits are tested
  // from the top down: 2 of 3 is about 0.67, misses 0.7 and gets the sentence for 0.4 and up.
  const share = total ? score / total : 0;
  if (share === 1) return 'همه را درست زدی. این درس را بلدی.';
  if (share >= 0.7) return 'خوب بود. چند نکته مانده که پایین‌تر توضیح داده‌ام.';
  if (share >= 0.4) return 'نصفه‌نیمه است — غلط‌ها را بخوان و همین آزمون را دوباره بده.';
  return 'این درس هنوز جا نیفتاده. غلط‌ها را بخوان، بعد دوباره امتحان کن.';
}

/** The grading of an attempt, with the right answers. */
@Component({
  selector: 'app-exam-result',
  imports: [Fa, UiButton],
  templateUrl: './exam-result.html',
  styleUrls: ['../finding.css', './exam-result.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { tabindex: '-1' },
})
export class ExamResult {
  readonly exam = input.required<TavikExam>();
  readonly attempt = input.required<TavikExamAttempt>();
  readonly retake = output();
  readonly left = output();

  protected readonly verdict = computed(() => verdict(this.attempt()));
  protected readonly answers = computed(() => {
    // Answers are matched by question id, not by order. One whose question isn't in the exam keeps
    // its place with no text and undefined choices.
    const questions = new Map(this.exam().questions.map(question => [question.id, question]));
    return this.attempt().answers.map(answer => {
      const { text = '', choices = [] } = questions.get(answer.questionId) ?? {};
      return { ...answer, text, own: choices[answer.choiceIndex], right: choices[answer.correctIndex] };
    });
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Moves the focus to the result once it is drawn, which the host's `tabindex` of -1 allows.
    afterNextRender(() => host.focus());
  }
}
