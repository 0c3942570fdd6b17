import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { clockText, toPersianDigits, twoDigits } from '#contract/rules/digits';
import { UiButton } from '#app/shared/widgets/button/button';
import { PickerPanel } from './picker-panel';
import { pickerTime } from './picker-time';

/** Asks for the hour, then for the minute in steps of five. */
@Component({
  selector: 'app-event-time-picker',
  imports: [PickerPanel, UiButton],
  templateUrl: './time-picker.html',
  styleUrl: './time-picker.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TimePicker {
  /** As 09:05, or empty. */
  readonly time = input.required<string>();
  /** For an empty time. */
  readonly defaultHour = input(9);
  readonly label = input.required<string>();
  readonly picked = output<string>();
  readonly cancelled = output();

  private readonly start = computed(() => pickerTime(this.time(), this.defaultHour()));
  protected readonly tpHour = linkedSignal(() => this.start().hour);
  protected readonly tpMinute = linkedSignal(() => this.start().minute);
  protected readonly tpStep = signal<'hour' | 'minute'>('hour');
  protected readonly tpHours = Array.from({ length: 24 }, (_, hour) => hour);
  protected readonly tpMinutes = Array.from({ length: 12 }, (_, i) => i * 5);
  protected readonly twoDigits = (value: number) => toPersianDigits(twoDigits(value));

  protected tpSelectHour(hour: number) {
    this.tpHour.set(hour);
    this.tpStep.set('minute');
  }

  protected tpSelectMinute(minute: number) {
    this.tpMinute.set(minute);
    this.tpConfirm();
  }

  protected tpConfirm() {
    this.picked.emit(clockText(this.tpHour(), this.tpMinute()));
  }

  /** A tap beside the panel keeps what was chosen. A time that nobody has touched stays to the minute. */
  protected leave() {
    const { hour, minute } = this.start();
    const isUntouched = !!this.time() && hour === this.tpHour() && minute === this.tpMinute();
    if (isUntouched) this.cancelled.emit();
    else this.tpConfirm();
  }
}
