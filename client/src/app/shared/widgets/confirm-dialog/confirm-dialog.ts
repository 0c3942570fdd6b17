import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { rememberFocus } from '#app/shared/modals/focus';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { ModalMark } from '#app/shared/modals/modal-mark';
import { UiButton } from '../button/button';
import { Spinner } from '../spinner/spinner';

export type DialogTone = 'primary' | 'danger';

let count = 0;

/** Asks once more. The parent shows it with @if, and takes it away on `cancel` or when the confirmed work is done. */
@Component({
  selector: 'app-confirm-dialog',
  imports: [Spinner, UiButton],
  templateUrl: './confirm-dialog.html',
  styleUrl: './confirm-dialog.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  hostDirectives: [ModalMark],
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
    const destroy = inject(DestroyRef);
    destroy.onDestroy(rememberFocus());
    const stopListening = inject(NativeBridgeService).onBack(() => {
      this.dismiss();
      return true; // also while busy: the press goes nowhere else
    });
    destroy.onDestroy(stopListening);
    afterRenderEffect(() => {
      this.open();
      // Disabled buttons lose the focus, and with it the Escape key would leave the dialog.
      if (this.busy()) this.inside().nativeElement.focus();
      else if (document.activeElement === this.inside().nativeElement) {
        this.cancelButton().nativeElement.focus();
      }
    });
  }

  private open() {
    const dialog = this.dialog().nativeElement;
    if (dialog.open) return;
    if (typeof dialog.showModal === 'function') dialog.showModal();
    else dialog.open = true;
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

  protected dismissFromBackdrop({ target }: Event) {
    if (target === this.dialog().nativeElement) this.dismiss();
  }

  /** Else Escape would also close the sheet that the dialog was opened from. */
  protected keepKey(event: KeyboardEvent) {
    event.stopPropagation();
    if (event.key === 'Escape') this.dismissByEscape(event);
  }

  protected dismissByEscape(event: Event) {
    event.preventDefault();
    this.dismiss();
  }

  /** The browser may insist on closing it, as on a phone's back gesture. */
  protected closedByBrowser() {
    if (this.busy()) this.open();
    else if (!this.isLeaving) this.cancel.emit();
  }
}
