import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  signal,
} from '@angular/core';

/** In percent: the bar nears it and never claims to be done. */
const MAX_PERCENT = 95;
const TICK_MS = 400;

/** Moves fast at first and ever slower, and stands at four fifths when the expected time is over. */
export const writingPercent = (elapsed: number, expected: number) =>
  MAX_PERCENT * (1 - Math.exp((-1.8 * elapsed) / Math.max(1, expected)));

/** Waits for a text of which nobody knows how far it has come. */
@Component({
  selector: 'app-tavik-writing-progress',
  templateUrl: './writing-progress.html',
  styleUrl: './writing-progress.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card', 'aria-live': 'polite' },
})
export class WritingProgress {
  readonly label = input.required<string>();
  /** What is being done, in order. */
  readonly steps = input<readonly string[]>([]);
  readonly expectedSeconds = input(20);

  /** In seconds. */
  private readonly elapsed = signal(0);
  protected readonly percent = computed(() => writingPercent(this.elapsed(), this.expectedSeconds()));
  protected readonly rounded = computed(() => Math.round(this.percent()));
  protected readonly step = computed(() => {
    const steps = this.steps();
    return steps[Math.min(steps.length - 1, Math.floor((this.percent() / MAX_PERCENT) * steps.length))] ?? '';
  });

  constructor() {
    const start = performance.now(); // the device's clock may be set back
    const timer = setInterval(() => this.elapsed.set((performance.now() - start) / 1000), TICK_MS);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
