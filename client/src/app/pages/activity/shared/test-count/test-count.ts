import { ChangeDetectionStrategy, Component, input, linkedSignal, model } from '@angular/core';
import { toLatinDigits, toPersianDigits } from '#contract/rules/digits';

const REFUSED_KEYS = ['-', '+', '.', ',', 'e', 'E'];

/** A number of tests, typed in Persian or Latin digits. */
@Component({
  selector: 'test-count',
  templateUrl: './test-count.html',
  styleUrl: './test-count.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TestCount {
  readonly label = input.required<string>();
  /** NaN for text that is no number. */
  readonly count = model.required<number | null>();
  protected readonly text = linkedSignal(() => toPersianDigits(this.count() ?? ''));

  protected change(typed: string) {
    const text = toLatinDigits(typed).trim();
    this.count.set(text ? Number(text) : null);
    this.text.set(toPersianDigits(typed));
  }

  protected blockNonDigit(event: KeyboardEvent) {
    if (REFUSED_KEYS.includes(event.key)) event.preventDefault();
  }
}
