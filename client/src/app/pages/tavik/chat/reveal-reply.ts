import { clamp } from '#contract/rules/clamp';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';

const SHORTEST_MS = 500;
const LONGEST_MS = 7000;
const MS_PER_LETTER = 9;

/**
 * Shows a reply a word at a time, and calls `finish` at its end: at once where nothing should move. Otherwise it
 * returns what stops it.
 */
export function revealReply(
  reply: string,
  show: (part: string) => void,
  finish: () => void,
): (() => void) | null {
  if (!reply || prefersReducedMotion() || typeof requestAnimationFrame !== 'function') {
    finish();
    return null;
  }
  const duration = clamp(MS_PER_LETTER * reply.length, SHORTEST_MS, LONGEST_MS);
  const start = performance.now();
  const step = () => {
    let end = Math.floor(((performance.now() - start) / duration) * reply.length);
    while (end < reply.length && /\S/.test(reply[end]!)) end++;
    if (end >= reply.length) return finish();
    show(reply.slice(0, end));
    frame = requestAnimationFrame(step);
  };
  let frame = requestAnimationFrame(step);
  return () => cancelAnimationFrame(frame);
}
