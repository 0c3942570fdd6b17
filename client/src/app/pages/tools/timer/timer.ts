/*
 * Counts typed hours, minutes and seconds down to zero. `start` reads the fields once; from then
 * on only `remaining` moves, a second with each tick, and pausing keeps it. At zero the ticks stop
 * and `done` is set.
 */
import { computed, signal } from '@angular/core';
import { clockText, toPersianDigits } from '#contract/rules/digits';
import { EverySecond } from '../frame/every-second';
import { typedNumber } from '../frame/figures';

/** Counts down from what was typed. */
export class Timer {
  private readonly ticks = new EverySecond(() => this.tick());
  readonly hours = signal('۰');
  readonly minutes = signal('۲۵');
  readonly seconds = signal('۰');
  readonly remaining = signal(0);
  /**
   * What the countdown began with, kept apart from the fields so that typing meanwhile does not
   * shift the share.
   */
  private readonly total = signal(0);
  readonly running = signal(false);
  readonly done = signal(false);
  readonly display = computed(() => {
    const left = this.remaining();
    return clockText(Math.floor(left / 3600), Math.floor((left % 3600) / 60), left % 60);
  });
  readonly share = computed(() => (this.total() ? this.remaining() / this.total() : 0));
  /**
   * True only for zeros that were typed: an empty field is not zero here, though `start` counts it
   * as 0.
   */
  readonly isZero = computed(() =>
    [this.hours(), this.minutes(), this.seconds()].every(typed => typed.trim() && typedNumber(typed) === 0),
  );

  setPreset(minutes: number) {
    this.hours.set(toPersianDigits(Math.floor(minutes / 60)));
    this.minutes.set(toPersianDigits(minutes % 60));
    this.seconds.set('۰');
  }

  start() {
    // Each field is rounded down by itself, and what is no number counts as 0. An empty hour with
    // 90 minutes gives 5400 seconds, shown as 01:30:00.
    const [hours, minutes, seconds] = [this.hours(), this.minutes(), this.seconds()].map(
      typed => Math.floor(typedNumber(typed)) || 0,
    ) as [number, number, number];
    const total = hours * 3600 + minutes * 60 + seconds;
    // An infinite total would never reach zero.
    if (total <= 0 || !Number.isFinite(total)) return;
    this.total.set(total);
    this.remaining.set(total);
    this.done.set(false);
    this.resume();
  }

  toggle() {
    if (this.running()) this.pause();
    else this.resume();
  }

  reset() {
    this.pause();
    this.remaining.set(0);
    this.total.set(0);
    this.done.set(false);
    this.setPreset(25);
  }

  close() {
    this.pause();
  }

  private resume() {
    this.running.set(true);
    this.ticks.start();
  }

  private pause() {
    this.running.set(false);
    this.ticks.stop();
  }

  private tick() {
    this.remaining.update(seconds => Math.max(0, seconds - 1));
    if (this.remaining() > 0) return;
    this.pause();
    this.done.set(true);
  }
}
