import { afterNextRender, DestroyRef, Directive, ElementRef, inject, input, signal } from '@angular/core';
import { prefersReducedMotion } from './reduced-motion';
import { whenInView } from './when-in-view';

/** Lets its host appear when it is first seen; see `.reveal` in the global styles. */
@Directive({
  selector: '[appReveal]',
  host: { class: 'reveal', '[class.is-revealed]': 'revealed()' },
})
export class Reveal {
  /** In ms. */
  readonly revealDelay = input(0);
  protected readonly revealed = signal(false);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroy = inject(DestroyRef);
    afterNextRender(() => {
      if (prefersReducedMotion()) return this.revealed.set(true);
      if (this.revealDelay() > 0) host.style.transitionDelay = `${this.revealDelay()}ms`;
      destroy.onDestroy(whenInView(host, () => this.revealed.set(true)));
    });
  }
}
