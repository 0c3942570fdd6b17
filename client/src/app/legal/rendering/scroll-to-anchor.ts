import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';

/** Brings the element to the top of what scrolls around it. Whether there is one. */
export function scrollToAnchor(fragment: string, prefix: string, smooth: boolean): boolean {
  const element = document.getElementById(prefix + fragment);
  const behavior = smooth && !prefersReducedMotion() ? 'smooth' : 'instant';
  element?.scrollIntoView({ block: 'start', behavior });
  return element !== null;
}

/** Other clicks are left to the browser, which may open a new tab or window. */
export function isPlainClick(event: MouseEvent): boolean {
  return event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.altKey;
}
