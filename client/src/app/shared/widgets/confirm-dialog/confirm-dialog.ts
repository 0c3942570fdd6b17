import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  input,
  output,
  viewChild,
} from '@angular/core';
import { Modal } from '#app/shared/modals/modal';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { UiButton } from '../button/button';
import { Spinner } from '../spinner/spinner';

export type DialogTone = 'primary' | 'danger';

let count = 0;

/** Asks once more. The parent shows it with @if, and takes it away on `cancel` or when the confirmed work is done. */
@Component({
  selector: 'app-confirm-dialog',
  imports: [Modal, Spinner, UiButton],
  templateUrl: './confirm-dialog.html',
  styleUrl: './confirm-dialog.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ConfirmDialog {
  readonly heading = input.required<string>();
  readonly message = input.required<string>();
  readonly confirmLabel = input('تأیید');
  readonly cancelLabel = input('انصراف');
  readonly tone = input<DialogTone>('primary');
  /** While the confirmed work goes on, the dialog stays. */
  readonly busy = input(false);
  readonly error = input<string | null>(null);
  readonly confirm = output();
  // eslint-disable-next-line @angular-eslint/no-output-native -- the dialog's own event does not leave it
  readonly cancel = output();

  protected readonly id = `confirm-dialog-${++count}`;
  private readonly dialog = viewChild.required<ElementRef<HTMLDialogElement>>('dialog');
  private readonly inside = viewChild.required<ElementRef<HTMLElement>>('inside');
  private readonly cancelButton = viewChild.required<string, ElementRef<HTMLElement>>('cancelButton', {
    read: ElementRef,
  });

  private isLeaving = false;

  constructor() {
    afterRenderEffect(() => {
      // Disabled buttons lose the focus.
      if (this.busy()) this.inside().nativeElement.focus();
      else if (document.activeElement === this.inside().nativeElement) {
        this.cancelButton().nativeElement.focus();
      }
    });
  }

  protected dismiss() {
    if (this.busy() || this.isLeaving) return;
    this.isLeaving = true;
    playLeaveAnimation(this.dialog().nativeElement, () => this.cancel.emit());
  }

  /** Who has just cancelled may still hit this button on its way out. */
  protected accept() {
    if (!this.isLeaving) this.confirm.emit();
  }
}
