import { ChangeDetectionStrategy, Component, DestroyRef, inject, signal } from '@angular/core';
import { Spinner } from '../spinner/spinner';

const SLOW_MS = 6000;

/** Stands where a part of the screen will be, and says so when the line keeps it away. */
@Component({
  selector: 'ui-part-placeholder',
  imports: [Spinner],
  template: `<ui-spinner />{{ isSlow() ? 'اینترنت کند است، کمی صبر کن.' : 'در حال بارگذاری...' }}`,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--sp-2);
      min-height: 200px;
      color: var(--color-text-muted);
      font-size: var(--type-label);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'status' },
})
export class PartPlaceholder {
  protected readonly isSlow = signal(false);

  constructor() {
    const timer = setTimeout(() => this.isSlow.set(true), SLOW_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }
}
