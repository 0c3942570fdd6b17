import { signal } from '@angular/core';
import { toPersianDigits, twoDigits } from '#contract/rules/digits';

/** How long to wait before another code may be asked for. */
export class ResendWait {
  private readonly _endsAt = signal(0);
  private readonly _total = signal(60);
  /** In ms since 1970; 0 before the first wait. */
  readonly endsAt = this._endsAt.asReadonly();
  /** In seconds. */
  readonly total = this._total.asReadonly();

  start(seconds = 60) {
    this._total.set(seconds);
    this._endsAt.set(Date.now() + seconds * 1000);
  }
}

export function secondsLeft(deadline: number, now: number): number {
  return Math.max(0, Math.ceil((deadline - now) / 1000));
}

export function formatCountdown(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return toPersianDigits(`${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`);
}
