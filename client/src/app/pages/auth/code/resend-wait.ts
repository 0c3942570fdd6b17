import { signal } from '@angular/core';
import { toPersianDigits, twoDigits } from '#contract/rules/digits';

/** How long to wait before another code may be asked for. */
export class ResendWait {
  /** In ms since 1970; 0 before the first wait. */
  readonly endsAt = signal(0);
  /** In seconds. */
  readonly total = signal(60);

  start(seconds = 60) {
    this.total.set(seconds);
    this.endsAt.set(Date.now() + seconds * 1000);
  }
}

export function secondsLeft(deadline: number, now: number): number {
  return Math.max(0, Math.ceil((deadline - now) / 1000));
}

export function formatCountdown(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return toPersianDigits(`${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`);
}
