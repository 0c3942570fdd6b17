/*
 * Hands out a read-only signal that an effect sets going: each turn of the condition to true
 * starts a loop of animation frames, which writes the eased share of the elapsed time. A condition
 * that turns false stops nothing, so the signal runs on to 1 and stays there.
 */
import { DestroyRef, effect, inject, signal, untracked, type Signal } from '@angular/core';
import { easeOutCubic } from './ease-out-cubic';
import { prefersReducedMotion } from './reduced-motion';

/** Runs from 0 to 1 within `duration` (ms) each time the condition turns true. Call it where you may inject. */
export function animatedProgress(condition: () => boolean, duration = 700): Signal<number> {
  const progress = signal(0);
  let frame = 0;

  const run = () => {
    // An earlier run may still be going, and two loops would write to the same signal.
    cancelAnimationFrame(frame);
    const start = performance.now();
    const step = () => {
      const fraction = Math.min(1, (performance.now() - start) / duration);
      progress.set(easeOutCubic(fraction));
      if (fraction < 1) frame = requestAnimationFrame(step);
    };
    progress.set(0);
    frame = requestAnimationFrame(step);
  };

  effect(() => {
    if (!condition()) return;
    const still = typeof requestAnimationFrame !== 'function' || prefersReducedMotion();
    untracked(() => (still ? progress.set(1) : run()));
  });
  inject(DestroyRef).onDestroy(() => cancelAnimationFrame(frame));
  return progress.asReadonly();
}
