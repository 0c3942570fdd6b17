import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';

const GAP = 12;

/** Scrolls down until the button of the input's form stands above the keyboard, if the input stays in view. */
export function revealInput(input: HTMLInputElement) {
  if (document.activeElement !== input) return;
  const top = visualViewport?.offsetTop ?? 0;
  const bottom = top + (visualViewport?.height ?? innerHeight);
  const last = input.form?.querySelector('.uib-primary') ?? input;
  const needed = last.getBoundingClientRect().bottom + GAP - bottom;
  const allowed = input.getBoundingClientRect().top - GAP - top;
  const distance = Math.min(needed, allowed);
  if (distance > 2) scrollBy({ top: distance, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
}
