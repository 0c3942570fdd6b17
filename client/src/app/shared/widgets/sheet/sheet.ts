import {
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
import { borrowFocus, keepTabInside } from '#app/shared/modals/focus';
import { Overlay } from '#app/shared/modals/overlay';
import { Icon } from '../icon/icon';

/**
 * Rises from the lower edge, or stands in the middle of wide screens. Its content scrolls; what carries
 * `sheetFooter` stays below. The parent shows it with @if and takes it away on `closed`.
 */
@Component({
  selector: 'app-sheet',
  imports: [Icon, Overlay],
  templateUrl: './sheet.html',
  styleUrl: './sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Sheet {
  readonly heading = input.required<string>();
  readonly closed = output();
  private readonly closeButton = viewChild.required<ElementRef<HTMLElement>>('closeButton');
  protected readonly keepTabInside = keepTabInside;

  constructor() {
    const stopListening = inject(NativeBridgeService).onBack(() => {
      this.closed.emit();
      return true;
    });
    inject(DestroyRef).onDestroy(stopListening);
    borrowFocus(() => this.closeButton().nativeElement);
  }
}
