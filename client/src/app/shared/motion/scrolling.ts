import { prefersReducedMotion } from './reduced-motion';

export function scrollIntoViewById(id: string) {
  const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
  document.getElementById(id)?.scrollIntoView({ behavior, block: 'start' });
}

/** The scrolling area of the app's frame, if the element lies in it. */
export function mainContentOf(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>('.main-content');
}

/** The element that scrolls the given one. */
export function scrollContainerOf(element: Element): Element {
  const main = mainContentOf(element);
  if (main) return main;
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(parent).overflowY)) return parent;
  }
  return document.scrollingElement ?? document.documentElement;
}
