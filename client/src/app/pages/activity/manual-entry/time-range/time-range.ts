/*
 * Lets the student set the start and the end of an entry. The times stay in the clock that the
 * parent passes in, and the four part names serve as keys into its range.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Stepper } from '#app/shared/forms/stepper/stepper';
import { formatMinutesText } from '#app/shared/persian/durations';
import { Icon } from '#app/shared/widgets/icon/icon';
import { type TimePart, timeText } from '../clock-range';
import type { ManualClock } from '../manual-clock';

/** From when to when. */
@Component({
  selector: 'time-range',
  imports: [Icon, Stepper],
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

  protected commitTime(part: TimePart, box: HTMLInputElement) {
    this.clock().commitTime(part, box.value);
    // Text without a number leaves the range as it was, so no binding would replace what was
    // typed. Writing the value back shows the time that really counts.
    box.value = timeText(this.clock().range()[part]);
  }
}
