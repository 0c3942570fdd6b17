import { computed, signal } from '@angular/core';
import {
  type ClockRange,
  nowRounded5,
  rangeMinutes,
  startingBefore,
  stepped,
  type TimePart,
  typedTime,
} from './clock-range';

/** The two times of an entry by hand. */
export class ManualClock {
  readonly range = signal<ClockRange>({ sh: 0, sm: 0, eh: 0, em: 0 });
  readonly minutes = computed(() => rangeMinutes(this.range()));
  /** The part that the stepper changes, while it is open. */
  readonly stepUnit = signal<TimePart | null>(null);

  constructor() {
    this.seedManualRange();
  }

  /** The last hour. */
  seedManualRange() {
    this.range.set(startingBefore(nowRounded5(), 60));
  }

  setQuickDur(minutes: number) {
    this.range.update(range => startingBefore(range, minutes));
  }

  setEndNow() {
    this.range.set(startingBefore(nowRounded5(), this.minutes() || 60));
  }

  step(part: TimePart, direction: 1 | -1) {
    this.range.update(range => ({ ...range, [part]: stepped(part, range[part], direction) }));
  }

  /** Text without a number changes nothing. */
  commitTime(part: TimePart, text: string) {
    this.range.update(range => ({ ...range, [part]: typedTime(part, text) ?? range[part] }));
  }
}
