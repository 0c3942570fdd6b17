import { prefersReducedMotion } from './reduced-motion';

const TIMEOUT_SLACK = 100; // ms

/**
 * Gives the element the class `leaving`, whose animation its own styles define, and calls `done` once that has
 * ended, or a little after `duration` (ms) if the browser never says so.
 */
export function playLeaveAnimation(
  element: Element | null | undefined,
  done: () => void,
  duration = 200,
): void {
  if (!element || prefersReducedMotion()) return done();
  const end = ({ target }: Event) => target === element && finish();
  const finish = () => {
    element.removeEventListener('animationend', end);
    clearTimeout(timer);
    done();
  };
  const timer = setTimeout(finish, duration + TIMEOUT_SLACK);
  element.addEventListener('animationend', end);
  element.classList.add('leaving');
}
