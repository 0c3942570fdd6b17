import { afterNextRender, DestroyRef, Directive, ElementRef, inject, signal } from '@angular/core';
import { prefersReducedMotion } from './reduced-motion';
import { whenInView } from './when-in-view';

/** Keeps the class `waiting` on its host until it is first seen, so that a bar drawn empty then fills. */
@Directive({ selector: '[appFillOnView]', host: { '[class.waiting]': 'waiting()' } })
export class FillOnView {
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
