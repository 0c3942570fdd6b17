import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  output,
} from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { toPersianDigits } from '#contract/rules/digits';
import { Icon } from '#app/shared/widgets/icon/icon';

const HOLD_DELAY_MS = 400;
const HOLD_EVERY_MS = 90;

/** A number with a button on either side. It shows what `value` says, also when its owner refuses a step. */
@Component({
  selector: 'app-stepper',
  imports: [Icon],
  templateUrl: './stepper.html',
  styleUrl: './stepper.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'stepper', role: 'group', '[attr.aria-label]': 'label()' },
})
export class Stepper {
  readonly label = input.required<string>();
  readonly value = input.required<number>();
  readonly valueChange = output<number>();
  readonly min = input(-Infinity);
  readonly max = input(Infinity);
  readonly by = input(1);
  /** Instead of the number itself. */
  readonly text = input<string>();
  readonly icons = input<readonly [less: string, more: string]>(['minus', 'plus']);
  readonly iconSize = input(18);
  /** Goes on stepping while a button is held. */
  readonly repeats = input(false, { transform: booleanAttribute });

  protected readonly shown = computed(() => this.text() ?? toPersianDigits(this.value()));
  private holding?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.release());
  }

  protected hold(direction: 1 | -1) {
    if (!this.repeats()) return;
    this.release();
    (document.activeElement as HTMLElement | null)?.blur(); // what was typed elsewhere counts first
    const step = () => this.step(direction);
    step();
    this.holding = setTimeout(() => (this.holding = setInterval(step, HOLD_EVERY_MS)), HOLD_DELAY_MS);
  }

  protected release() {
    clearTimeout(this.holding); // ends an interval as well
  }

  /** While it repeats, only a click without a pointer is new, as by key. */
  protected click(direction: 1 | -1, { detail }: MouseEvent) {
    if (!this.repeats() || detail === 0) this.step(direction);
  }

  private step(direction: 1 | -1) {
    const next = clamp(this.value() + direction * this.by(), this.min(), this.max());
    if (next !== this.value()) this.valueChange.emit(next);
  }
}
