import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Backdrop } from './backdrop';
import { SheetFrame } from './sheet-frame';

/**
 * Rises from the lower edge, or stands in the middle of wide screens. Its content scrolls; what carries
 * `sheetFooter` stays below, and what carries `sheetIcon` stands before the heading. The parent shows it with @if and takes it away on `closed`.
 */
@Component({
  selector: 'app-sheet',
  imports: [Backdrop, SheetFrame],
  templateUrl: './sheet.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Sheet {
  readonly heading = input.required<string>();
  /** As high as it can be, so that content in tabs does not change its height. */
  readonly tall = input(false);
  readonly closed = output();
}
