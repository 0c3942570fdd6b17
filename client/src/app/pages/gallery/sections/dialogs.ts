/*
 * Lets each kind of dialog be opened from the gallery, along with toasts and a deletion that fails
 * on purpose. Signals say what is open, and asking, busy and error together describe the confirm
 * dialog: ask opens a question, and delete takes it through waiting to failure.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { LegalSheetService } from '#app/legal/legal-sheet-service';
import { Switch } from '#app/shared/forms/switch';
import { Modal } from '#app/shared/modals/modal';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Sheet } from '#app/shared/widgets/sheet/sheet';

@Component({
  selector: 'app-gallery-dialogs',
  imports: [ConfirmDialog, Modal, Sheet, Switch, UiButton],
  templateUrl: './dialogs.html',
  styleUrls: ['./section.css', './dialogs.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Dialogs {
  protected readonly legal = inject(LegalSheetService);
  private readonly notifications = inject(NotificationCenterService);
  protected readonly stage = signal(false);
  /**
   * Numbers the toasts, so that repeated ones can be told apart: the first says ۱, the next ۲.
   */
  private told = 0;
  protected readonly sheet = signal(false);
  protected readonly innerSheet = signal(false);
  /**
   * One signal for both questions, so they can't be open at once; null means that neither is.
   */
  protected readonly asking = signal<'leave' | 'delete' | null>(null);
  protected readonly busy = signal(false);
  protected readonly error = signal<string | null>(null);

  protected ask(question: 'leave' | 'delete') {
    // An error left by an earlier try would otherwise greet the next question.
    this.error.set(null);
    this.asking.set(question);
  }

  protected tell() {
    this.notifications.toast('ذخیره شد', `پیام ${toPersianDigits(++this.told)}`, 'success');
  }

  /** Takes a while and fails, so that both can be seen. */
  protected delete() {
    this.error.set(null);
    this.busy.set(true);
    // Asking is left as it is, so the question stays open with the error in it and can be tried
    // again.
    setTimeout(() => {
      this.busy.set(false);
      this.error.set('حذف انجام نشد. دوباره تلاش کنید.');
    }, 1500);
  }
}
