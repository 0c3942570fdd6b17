import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { viewportWidth } from '#app/shared/motion/viewport';
import { Icon } from '../icon/icon';

/**
 * What all sheets are made of: it rises from the lower edge, or stands in the middle of wide windows. Its content
 * scrolls; what carries `sheetTop` or `sheetFooter` stays above and below. For most sheets there is `app-sheet`; this
 * is for those that are built late or differ in what the properties `--tallest`, `--width` (in the middle), `--side`
 * and `--top` (around the content) and `--rise` say.
 *
 *     <app-backdrop (click)="close()" />
 *     <section *appBuildLater appSheetFrame label="…" headed (dismiss)="close()">…</section>
 */
@Component({
  selector: '[appSheetFrame]',
  imports: [Icon],
  templateUrl: './sheet-frame.html',
  styleUrl: './sheet-frame.css',
  hostDirectives: [Overlay, { directive: Modal, inputs: ['dismissible'], outputs: ['dismiss'] }],
  host: { role: 'dialog', '[attr.aria-label]': 'label()', '[class.centred]': 'isCentred()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SheetFrame {
  readonly label = input.required<string>();
  /** With the label as its title, and a button that closes it. */
  readonly headed = input(false, { transform: booleanAttribute });
  /** How wide the window has to be for it to stand in the middle. */
  readonly centredFrom = input(720);
  protected readonly modal = inject(Modal);
  private readonly width = viewportWidth();
  protected readonly isCentred = computed(() => this.width() >= this.centredFrom());
}
