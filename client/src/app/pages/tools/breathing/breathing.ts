/*
 * Runs a paced breathing exercise. A timer calls tick each second, which counts the phase down and
 * then moves to the next one; the template reads the resulting signals. Opening resets everything,
 * and closing stops the timer.
 */
import { computed, signal } from '@angular/core';
import { EverySecond } from '../frame/every-second';

const PHASES = [
  { label: 'نفس بکش', color: 'var(--color-primary)', scale: 1 },
  { label: 'نگه دار', color: 'var(--color-purple)', scale: 1 },
  { label: 'بازدم', color: 'var(--color-accent)', scale: 0.5 },
  { label: 'استراحت', color: 'var(--color-text-muted)', scale: 0.5 },
];
const PHASE_SECONDS = 4;

/** Four phases of four seconds each, round and round. */
export class Breathing {
  private readonly ticks = new EverySecond(() => this.tick());
  private readonly step = signal(0);
  readonly count = signal(PHASE_SECONDS);
  readonly running = signal(false);
  readonly cycles = signal(0);
  readonly phase = computed(() => PHASES[this.step()]!);
  /** Small until it has begun. */
  private readonly isFresh = signal(true);
  /**
   * A fresh exercise rests at 0.5, although its first phase has scale 1, so the first start has
   * something to grow from.
   */
  readonly scale = computed(() => (this.isFresh() ? 0.5 : this.phase().scale));

  open() {
    this.reset();
  }

  close() {
    this.pause();
  }

  /** It always begins anew, and keeps the count of cycles. */
  toggle() {
    if (this.running()) return this.pause();
    this.running.set(true);
    this.isFresh.set(false);
    this.startPhase(0);
    this.ticks.start();
  }

  reset() {
    this.pause();
    this.startPhase(0);
    this.isFresh.set(true);
    this.cycles.set(0);
  }

  private pause() {
    this.running.set(false);
    this.ticks.stop();
  }

  private startPhase(step: number) {
    this.step.set(step);
    this.count.set(PHASE_SECONDS);
  }

  private tick() {
    // Shows 4, 3, 2, 1; the fourth tick starts the next phase, so 0 is never shown.
    if (this.count() > 1) return this.count.update(count => count - 1);
    const next = (this.step() + 1) % PHASES.length;
    // Counted only on the step from the last phase to the first, after 16 ticks. A cycle broken
    // off adds nothing.
    if (next === 0) this.cycles.update(count => count + 1);
    this.startPhase(next);
  }
}
