/*
 * Shows a message with two buttons while the given draft has something to offer, and nothing
 * otherwise. The buttons only call the draft, and no state is kept here, so the message stays
 * until `offered()` turns false.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Draft } from '#app/core/drafts/draft';

/** Offers what was typed into this form before and not saved. */
@Component({
  selector: 'app-unsaved-offer',
  template: `
    @if (draft().offered()) {
      <div class="trouble" role="status">
        <span>آنچه پیش‌تر اینجا نوشته بودی ذخیره نشده است.</span>
        <button type="button" (click)="draft().restore()">بازگرداندن</button>
        <button type="button" (click)="draft().forget()">دور انداختن</button>
      </div>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    .trouble {
      --color-error: var(--color-warning);
      margin-block-end: var(--sp-3);
    }

    .trouble > span {
      flex-basis: 100%;
    }

    .trouble > button + button {
      margin-inline-start: 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class UnsavedOffer {
  /**
   * Narrowed to the three members that the template uses, so anything with these will do.
   */
  readonly draft = input.required<Pick<Draft<object>, 'offered' | 'restore' | 'forget'>>();
}
