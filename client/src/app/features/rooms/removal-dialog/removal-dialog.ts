import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import type { RoomModerationRequest } from '#contract/rooms';
import { Select, type SelectOption } from '#app/shared/forms/select/select';
import { Modal } from '#app/shared/modals/modal';
import { UiButton } from '#app/shared/widgets/button/button';

type Mode = RoomModerationRequest['mode'];
type BanMinutes = Extract<RoomModerationRequest, { mode: 1 }>['durationMinutes'];

let count = 0;

/**
 * How somebody is put out of a room, or of its call only: at once, for some time or for good. The caller does it,
 * and takes the dialog away.
 */
@Component({
  selector: 'app-removal-dialog',
  imports: [Modal, Select, UiButton],
  templateUrl: './removal-dialog.html',
  styleUrls: ['../../../shared/widgets/confirm-dialog/confirm-dialog.css', './removal-dialog.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RemovalDialog {
  readonly name = input.required<string>();
  readonly scope = input<'room' | 'voice'>('room');
  /** The caller is at work on it. */
  readonly busy = input(false);
  readonly error = input<string | null>(null);
  readonly confirm = output<RoomModerationRequest>();
  // eslint-disable-next-line @angular-eslint/no-output-native -- the dialog's own event does not leave it
  readonly cancel = output();

  protected readonly id = `removal-dialog-${++count}`;
  protected readonly mode = signal<Mode>(0);
  protected readonly duration = signal<BanMinutes>(15);
  protected readonly modes: { mode: Mode; title: string; hint: string }[] = [
    { mode: 0, title: 'اخراج ساده', hint: 'بازگشت فوری مجاز است' },
    { mode: 1, title: 'محرومیت موقت', hint: 'پس از پایان مدت، بازگشت آزاد است' },
    { mode: 2, title: 'محرومیت دائمی', hint: 'ورود مجدد ممنوع' },
  ];
  protected readonly durations: SelectOption<BanMinutes>[] = [
    { value: 5, label: '۵ دقیقه' },
    { value: 15, label: '۱۵ دقیقه' },
    { value: 60, label: 'یک ساعت' },
    { value: 1440, label: 'یک روز' },
    { value: 10_080, label: '۷ روز' },
    { value: 43_200, label: '۳۰ روز' },
  ];

  protected accept() {
    const mode = this.mode();
    this.confirm.emit(mode === 1 ? { mode, durationMinutes: this.duration() } : { mode });
  }

  protected dismiss() {
    if (!this.busy()) this.cancel.emit();
  }
}
