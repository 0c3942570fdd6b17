import { afterRenderEffect, DestroyRef, inject } from '@angular/core';

const REACHABLE = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable="true"]';

/**
 * Remembers what has the focus now. Returns what gives it back, unless something else has taken it since that
 * is not part of what is `leaving`.
 */
export function rememberFocus(): (leaving?: Element | null) => void {
  const before = document.activeElement as HTMLElement | null;
  return leaving => {
    const now = document.activeElement;
    const isLost = !now || now === document.body || leaving?.contains(now);
    if (before?.isConnected && isLost) before.focus({ preventScroll: true });
  };
}

/** For a dialog: moves the focus into it as soon as `first` is there, and gives it back at the end. */
export function borrowFocus(first: () => HTMLElement | null | undefined) {
  const giveBack = rememberFocus();
  let dialog: Element | null | undefined;
  inject(DestroyRef).onDestroy(() => giveBack(dialog));
  afterRenderEffect(() => {
    const element = first();
    dialog ??= element?.closest('[role=dialog]');
    // Once the layer around it has found its place at the end of the page.
    if (element) queueMicrotask(() => element.focus({ preventScroll: true }));
  });
}

/** For a panel's keydown: lets the Tab key go round within the panel. */
export function keepTabInside(panel: HTMLElement, event: KeyboardEvent) {
  if (event.key !== 'Tab' || event.defaultPrevented) return;
  const stops = Array.from(panel.querySelectorAll<HTMLElement>(REACHABLE)).filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  );
  const [first, last] = [stops[0], stops.at(-1)];
  const active = document.activeElement;
  if (event.shiftKey ? active === first || active === panel : active === last) {
    event.preventDefault();
    (event.shiftKey ? last : first)?.focus();
  }
}
