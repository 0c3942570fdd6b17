import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Sheet } from '#app/shared/widgets/sheet/sheet';

@Component({
  selector: 'app-gallery-dialogs',
  imports: [ConfirmDialog, Sheet, UiButton],
  templateUrl: './dialogs.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Dialogs {
  protected readonly sheet = signal(false);
  protected readonly innerSheet = signal(false);
  protected readonly asking = signal<'leave' | 'delete' | null>(null);
  protected readonly busy = signal(false);
  protected readonly error = signal<string | null>(null);

  protected ask(question: 'leave' | 'delete') {
    this.error.set(null);
    this.asking.set(question);
  }

  /** Takes a while and fails, so that both can be seen. */
  protected delete() {
    this.error.set(null);
    this.busy.set(true);
    setTimeout(() => {
      this.busy.set(false);
      this.error.set('حذف انجام نشد. دوباره تلاش کنید.');
    }, 1500);
  }
}
