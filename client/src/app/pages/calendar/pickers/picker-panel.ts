import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';

/** A small panel above the event editor. */
@Component({
  selector: 'app-picker-panel',
  imports: [Modal, Overlay],
  template: `
    <div class="scrim" appOverlay aria-hidden="true" (click)="backdrop.emit()"></div>
    <section appOverlay appModal role="dialog" [attr.aria-label]="label()" (dismiss)="dismiss.emit()">
      <ng-content />
    </section>
  `,
  styleUrl: './picker-panel.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PickerPanel {
  readonly label = input.required<string>();
  /** A tap beside the panel. */
  readonly backdrop = output();
  /** Escape, or the phone's back button. */
  readonly dismiss = output();
}
