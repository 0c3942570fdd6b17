import { afterNextRender, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
import { findNumber } from './counted-number';
import { easeOutCubic } from './ease-out-cubic';
import { prefersReducedMotion } from './reduced-motion';
import { whenInView } from './when-in-view';

/** Counts the first number in its host's text up from zero when it is first seen. */
@Directive({ selector: '[appCountUp]', host: { class: 'count-up' } })
export class CountUp {
  /** In ms. */
  readonly countDuration = input(1400);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private frame = 0;

  constructor() {
    const destroy = inject(DestroyRef);
    afterNextRender(() => {
      const text = this.findText();
      if (!text || prefersReducedMotion()) return;
      destroy.onDestroy(whenInView(this.host, () => this.count(text)));
    });
    destroy.onDestroy(() => cancelAnimationFrame(this.frame));
  }

  /** Only this piece of text is written to, so that the template goes on updating it afterwards. */
  private findText(): Text | undefined {
    const texts = document.createTreeWalker(this.host, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      if (findNumber(text.data)) return text;
    }
    return undefined;
  }

  private count(text: Text) {
    const final = text.data;
    const number = findNumber(final);
    if (!number) return;
    const duration = Math.max(1, this.countDuration());
    const width = this.host.offsetWidth;
    if (width > 0) this.host.style.minWidth = `${width}px`;

    let shown = (text.data = number.write(0));
    const start = performance.now();
    const step = () => {
      const fraction = Math.min(1, (performance.now() - start) / duration);
      const outdated = text.data !== shown; // the template has written a newer value
      if (!outdated) {
        shown = text.data = fraction < 1 ? number.write(number.value * easeOutCubic(fraction)) : final;
      }
      if (outdated || fraction === 1) this.host.style.minWidth = '';
      else this.frame = requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }
}
