/*
 * Turns a fixed deadline into a running countdown. A signal holds the current time, and the
 * seconds left, the clock text and the ratio are all derived from it, so late or missed ticks
 * cause no drift. An interval runs only while the deadline lies ahead.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { whenPageVisible } from '#app/core/when-page-visible';
import { formatCountdown, secondsLeft } from '../resend-wait';

/** Counts down to the moment when another code may be asked for, and then offers it. */
@Component({
  selector: 'app-resend-timer',
  templateUrl: './resend-timer.html',
  styleUrl: './resend-timer.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ResendTimer {
  readonly endsAt = input(0);
  /** In seconds. */
  readonly total = input(60);
  readonly busy = input(false);
  readonly resend = output();

  private readonly now = signal(Date.now());
  readonly left = computed(() => secondsLeft(this.endsAt(), this.now()));
  protected readonly clock = computed(() => formatCountdown(this.left()));
  /**
   * With 45 of 60 seconds left this is 0.75. The inner maximum prevents division by zero, the
   * outer minimum a ratio above 1.
   */
  protected readonly ratio = computed(() => Math.min(1, this.left() / Math.max(1, this.total())));

  constructor() {
    const look = () => this.now.set(Date.now());
    whenPageVisible(inject(DestroyRef), look); // clocks of hidden pages tick slowly

    effect(onCleanup => {
      const endsAt = this.endsAt();
      if (endsAt <= Date.now()) return;
      // Without this, the first half second would be reckoned from an old time and show too much.
      look();
      const ticking = setInterval(() => {
        look();
        if (Date.now() >= endsAt) clearInterval(ticking);
      }, 500);
      // A new deadline or the component's end stops the old interval, so two never run together.
      onCleanup(() => clearInterval(ticking));
    });
  }
}
