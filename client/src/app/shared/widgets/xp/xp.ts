/*
 * Shows an amount as a whole number from 0 up and counts up to it when it grows. An effect passes
 * each new target to `show`, which ends the run before it and then either sets the number at once
 * or starts a frame loop and two timers.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  signal,
  untracked,
} from '@angular/core';
import { formatCount, toNonNegativeInt } from '#app/shared/persian/numbers';
import { easeOutCubic } from '#app/shared/motion/ease-out-cubic';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';

const COUNT_MS = 600;
const GAIN_MS = 900;

/** An amount of XP that celebrates when it grows. */
@Component({
  selector: 'app-xp',
  templateUrl: './xp.html',
  styleUrl: './xp.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Xp {
  readonly value = input<number | string | null | undefined>(0);
  /** Puts a + before the number. */
  readonly plus = input(false);
  readonly animate = input(true);
  readonly unit = input(true);

  protected readonly whole = computed(() => toNonNegativeInt(this.value()));
  protected readonly final = computed(() => formatCount(this.whole()));
  /**
   * Null until the first target arrives, so that the first amount appears without a celebration.
   */
  private readonly shown = signal<number | null>(null);
  protected readonly text = computed(() => formatCount(this.shown() ?? this.whole()));
  private readonly gain = signal(0);
  protected readonly gainText = computed(() => this.gain() && formatCount(this.gain()));
  protected readonly popping = signal(false);

  private frame = 0;
  private timers: ReturnType<typeof setTimeout>[] = [];

  constructor() {
    effect(() => {
      const target = this.whole();
      const animate = this.animate();
      // `show` reads `shown`, which changes with the frames; if the effect tracked it, the count
      // would start over again and again.
      untracked(() => this.show(target, animate));
    });
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  private show(target: number, animate: boolean) {
    this.stop();
    // `stop` leaves `shown` alone, so an interrupted count goes on from where it was: at 1400, a
    // new target of 1600 is a gain of 200.
    const from = this.shown();
    const still = !animate || document.hidden || prefersReducedMotion();
    if (from === null || from >= target || still) return this.shown.set(target);

    this.gain.set(target - from);
    this.popping.set(true);
    this.timers = [
      setTimeout(() => this.gain.set(0), GAIN_MS),
      setTimeout(() => this.popping.set(false), COUNT_MS),
    ];
    const start = performance.now();
    const step = () => {
      // Held at 1, so the last frame ends the loop even when it comes late.
      const fraction = Math.min(1, (performance.now() - start) / COUNT_MS);
      this.shown.set(Math.round(from + (target - from) * easeOutCubic(fraction)));
      if (fraction < 1) this.frame = requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }

  private stop() {
    cancelAnimationFrame(this.frame);
    this.timers.forEach(clearTimeout);
    this.gain.set(0);
    this.popping.set(false);
  }
}
