/*
 * Runs a quiz of one minute. A start clears the last run, draws a question and starts the ticks;
 * each valid answer is counted and brings the next question, right or wrong. The run ends when the
 * time is used up, which sets `done`, or by `close`, which does not.
 */
import { computed, DestroyRef, inject, signal } from '@angular/core';
import { EverySecond } from '../frame/every-second';
import { typedNumber } from '../frame/figures';

export type Level = 'easy' | 'medium' | 'hard';

interface Question {
  a: number;
  b: number;
  op: '+' | '-' | '×';
  answer: number;
}

const LENGTH = 60;
const FEEDBACK_MS = 700;
/** The largest number in a sum, and in a product. */
const LARGEST: Record<Level, [sum: number, factor: number]> = {
  easy: [20, 9],
  medium: [50, 12],
  hard: [99, 15],
};

/** `random` gives numbers from 0 to 1, as Math.random does. */
export function generateQuestion(level: Level, random = Math.random): Question {
  // Both ends are included. `random` must stay below 1, as 1 would make draw(0, 2) give 3, for
  // which there is no operator.
  const draw = (least: number, most: number) => least + Math.floor(random() * (most - least + 1));
  const [sum, factor] = LARGEST[level];
  const op = (['+', '-', '×'] as const)[draw(0, 2)]!;
  if (op === '+') {
    const [a, b] = [draw(1, sum), draw(1, sum)];
    return { a, b, op, answer: a + b };
  }
  if (op === '-') {
    // On the easy level from 10 to 29. As `b` is at most `a`, the answer is never below zero.
    const a = draw(10, sum + 9);
    const b = draw(1, a);
    return { a, b, op, answer: a - b };
  }
  const [a, b] = [draw(1, factor), draw(1, factor)];
  return { a, b, op, answer: a * b };
}

/** As many sums as possible within a minute. */
export class SpeedTest {
  private readonly ticks = new EverySecond(() => this.tick());
  readonly level = signal<Level>('medium');
  readonly active = signal(false);
  readonly done = signal(false);
  readonly question = signal<Question>({ a: 5, b: 3, op: '+', answer: 8 });
  readonly input = signal('');
  readonly score = signal(0);
  readonly wrong = signal(0);
  readonly time = signal(LENGTH);
  readonly share = computed(() => this.time() / LENGTH);
  /** The verdict on the last answer, for a moment. */
  readonly lastCorrect = signal<boolean | null>(null);
  private feedbackTimer?: ReturnType<typeof setTimeout>;
  /**
   * One right and one wrong give 50; with no answers yet it is 0 and not NaN.
   */
  readonly accuracy = computed(() => {
    const answered = this.score() + this.wrong();
    return answered ? Math.round((this.score() / answered) * 100) : 0;
  });

  constructor() {
    // Without this a pending timeout would outlive the tool.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.feedbackTimer));
  }

  startSpeedTest() {
    this.resetSpeedTest();
    this.time.set(LENGTH);
    this.input.set('');
    this.lastCorrect.set(null);
    this.active.set(true);
    this.question.set(generateQuestion(this.level()));
    this.ticks.start();
  }

  checkSpeedAnswer() {
    const typed = this.input().trim();
    const answer = Math.trunc(typedNumber(typed));
    // Empty text has to be refused by itself: it reads as the number 0, which can even be the
    // right answer, as in 12 - 12. Text that is no number is ignored and stays in the field.
    if (!typed || Number.isNaN(answer)) return;
    const isRight = answer === this.question().answer;
    (isRight ? this.score : this.wrong).update(count => count + 1);
    this.lastCorrect.set(isRight);
    this.input.set('');
    this.question.set(generateQuestion(this.level()));
    // The timeout of the previous answer would otherwise clear this verdict too early: with
    // answers at 0 and 500 ms, after 200 ms instead of 700.
    clearTimeout(this.feedbackTimer);
    this.feedbackTimer = setTimeout(() => this.lastCorrect.set(null), FEEDBACK_MS);
  }

  resetSpeedTest() {
    this.active.set(false);
    this.done.set(false);
    this.score.set(0);
    this.wrong.set(0);
  }

  /** A run that was under way ends without a result. */
  close() {
    this.ticks.stop();
    this.active.set(false);
  }

  private tick() {
    this.time.update(seconds => Math.max(0, seconds - 1));
    if (this.time() > 0) return;
    this.close();
    this.done.set(true);
  }
}
