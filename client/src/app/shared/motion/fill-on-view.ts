import { afterNextRender, DestroyRef, Directive, ElementRef, inject, input, signal } from '@angular/core';
import { prefersReducedMotion } from './reduced-motion';
import { whenInView } from './when-in-view';

/** Gives its host, a bar, the share that it is to show once it is first seen: until then it is empty. */
@Directive({ selector: '[appFillOnView]', host: { '[style.--share]': 'waiting() ? null : appFillOnView()' } })
export class FillOnView {
  readonly appFillOnView = input.required<string | number>();
  protected readonly waiting = signal(false);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroy = inject(DestroyRef);
    afterNextRender(() => {
      if (typeof IntersectionObserver === 'undefined' || prefersReducedMotion()) return;
      this.waiting.set(true);
      destroy.onDestroy(whenInView(host, () => this.waiting.set(false)));
    });
  }
}
