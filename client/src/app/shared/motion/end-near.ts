import { afterNextRender, DestroyRef, ElementRef, inject } from '@angular/core';
import { scrollContainerOf } from './scrolling';

/** How far below what is seen the end may be, in heights of the scrolled area. */
const AHEAD = '0px 0px 150% 0px';

/**
 * Calls back when the host, which stands below a list, comes near. Returns what looks anew: a list that has grown may
 * still end nearby. Call it where you may inject.
 */
export function whenEndIsNear(callback: () => void): () => void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const destroy = inject(DestroyRef);
  let observer: IntersectionObserver | undefined;
  afterNextRender(() => {
    if (typeof IntersectionObserver === 'undefined') return;
    const container = scrollContainerOf(host);
    const root = container === document.scrollingElement ? null : container;
    observer = new IntersectionObserver(
      entries => entries.some(({ isIntersecting }) => isIntersecting) && callback(),
      { root, rootMargin: AHEAD },
    );
    observer.observe(host);
    destroy.onDestroy(() => observer?.disconnect());
  });
  return () => {
    observer?.unobserve(host);
    observer?.observe(host);
  };
}
