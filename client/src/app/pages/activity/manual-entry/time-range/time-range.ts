import { ChangeDetectionStrategy, Component, DestroyRef, inject, input } from '@angular/core';
import { formatMinutesText } from '#app/shared/persian/durations';
import { Icon } from '#app/shared/widgets/icon/icon';
import { type TimePart, timeText } from '../clock-range';
import type { ManualClock } from '../manual-clock';

const HOLD_DELAY_MS = 400;
const HOLD_EVERY_MS = 90;

/** From when to when. */
@Component({
  selector: 'time-range',
  imports: [Icon],
  templateUrl: './time-range.html',
  styleUrl: './time-range.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TimeRange {
  readonly clock = input.required<ManualClock>();
  protected readonly groups = [
    { label: 'شروع', parts: ['sh', 'sm'] },
    { label: 'پایان', parts: ['eh', 'em'] },
  ] as const;
  protected readonly names: Record<TimePart, string> = {
    sh: 'ساعت شروع',
    sm: 'دقیقه شروع',
    eh: 'ساعت پایان',
    em: 'دقیقه پایان',
  };
  protected readonly timeText = timeText;
  protected readonly formatMins = formatMinutesText;
  private holding?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.holdEnd());
  }

  protected commitTime(part: TimePart, box: HTMLInputElement) {
    this.clock().commitTime(part, box.value);
    box.value = timeText(this.clock().range()[part]);
  }

  protected holdStart(part: TimePart, direction: 1 | -1) {
    this.holdEnd();
    (document.activeElement as HTMLElement | null)?.blur(); // what was typed counts first
    const step = () => this.clock().step(part, direction);
    step();
    this.holding = setTimeout(() => (this.holding = setInterval(step, HOLD_EVERY_MS)), HOLD_DELAY_MS);
  }

  protected holdEnd() {
    clearTimeout(this.holding); // ends an interval as well
  }

  /** A click without a pointer, as by key. */
  protected keyStep(part: TimePart, direction: 1 | -1, { detail }: MouseEvent) {
    if (detail === 0) this.clock().step(part, direction);
  }
}
