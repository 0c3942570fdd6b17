import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';

/** A small panel above the event editor. */
@Component({
  selector: 'app-picker-panel',
  imports: [Backdrop, SheetFrame],
  template: `
    <app-backdrop (click)="backdrop.emit()" />
    <section appSheetFrame [label]="label()" [centredFrom]="560" (dismiss)="dismiss.emit()">
      <ng-content />
    </section>
  `,
  styles: 'section { --tallest: 92dvh; --width: 360px; --side: 16px; --top: 16px }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PickerPanel {
  readonly label = input.required<string>();
  /** A tap beside the panel. */
  readonly backdrop = output();
  /** Escape, or the phone's back button. */
  readonly dismiss = output();
}
