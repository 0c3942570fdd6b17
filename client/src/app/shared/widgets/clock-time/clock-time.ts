import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';

/** A large running time. Each digit has a box of its own, so that nothing around it moves. */
@Component({
  selector: 'clock-time',
  templateUrl: './clock-time.html',
  styleUrl: './clock-time.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'timer', dir: 'ltr', '[attr.aria-label]': '(label() + " " + text()).trim()' },
})
export class ClockTime {
  /** As 25:00 or 01:02:05. */
  readonly time = input.required<string>();
  /** What it measures, for those who can't see what stands around it. */
  readonly label = input('');
  protected readonly text = computed(() => toPersianDigits(this.time()));
}
