import { DestroyRef, inject, signal, type Signal } from '@angular/core';

/** The window's inner width. Call it where you may inject. */
export function viewportWidth(): Signal<number> {
  const measure = () => (typeof window === 'undefined' ? 1024 : window.innerWidth);
  const width = signal(measure());
  if (typeof window !== 'undefined') {
    follow(window, ['resize', 'orientationchange'], () => width.set(measure()));
  }
  return width.asReadonly();
}

/** How many pixels of the page the on-screen keyboard hides. Call it where you may inject. */
export function keyboardInset(): Signal<number> {
  const inset = signal(0);
  const viewport = typeof window === 'undefined' ? null : window.visualViewport;
  if (viewport) {
    follow(viewport, ['resize', 'scroll'], () => {
      inset.set(Math.max(0, Math.round(window.innerHeight - viewport.height - viewport.offsetTop)));
    });
  }
  return inset.asReadonly();
}

function follow(target: EventTarget, events: string[], listener: () => void) {
  for (const event of events) target.addEventListener(event, listener, { passive: true });
  inject(DestroyRef).onDestroy(() => {
    for (const event of events) target.removeEventListener(event, listener);
  });
}
