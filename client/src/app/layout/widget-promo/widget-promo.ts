/*
 * Shows a modal card and passes each answer on to WidgetPromoService. The main button calls `add`,
 * while the backdrop, the `dismiss` event and the second button all end in `notNow`, so leaving by
 * whichever way counts as the same refusal. The component keeps no state and doesn't remove
 * itself: whoever renders it has to take it away again.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { WidgetPromoService } from '#app/features/timer/widget/widget-promo-service';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { UiButton } from '#app/shared/widgets/button/button';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';

/** Offers to place the widget on the phone's home screen. It exists while it is open. */
@Component({
  selector: 'app-widget-promo',
  imports: [Backdrop, Modal, Overlay, UiButton],
  template: `
    <app-backdrop (click)="promo.notNow()" />
    <section
      class="card"
      appOverlay
      appModal
      role="dialog"
      aria-labelledby="widget-promo-title"
      (dismiss)="promo.notNow()"
    >
      <img src="/tavik-character-md.png" width="72" height="65" alt="" />
      <h2 id="widget-promo-title">تاویک را روی صفحه گوشی‌ات بگذار</h2>
      <p>هر روز با یک نگاه ببین چند روز پیاپی خوانده‌ای.</p>
      <button ui-button block size="lg" type="button" (click)="promo.add()">افزودن ویجت</button>
      <button ui-button block variant="ghost" type="button" (click)="promo.notNow()">الان نه</button>
    </section>
  `,
  styleUrl: '../prompt-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WidgetPromo {
  /**
   * Protected rather than private, because the template calls the service through this field.
   */
  protected readonly promo = inject(WidgetPromoService);
}
