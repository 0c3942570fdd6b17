import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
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
  readonly count = model.required<number | null>();
  protected readonly text = computed(() => toPersianDigits(this.count() ?? ''));

  /** Takes the number in what was typed; the rest goes. */
  protected change(box: HTMLInputElement) {
    const [number] = /\d+(\.\d+)?/.exec(toLatinDigits(box.value)) ?? [];
    this.count.set(number ? Number(number) : null);
    box.value = this.text();
  }

  protected blockNonDigit(event: KeyboardEvent) {
    if (REFUSED_KEYS.includes(event.key)) event.preventDefault();
  }
}
