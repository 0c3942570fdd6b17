import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { rateLimitInfo } from '#app/core/api/error-message';

/** Makes all forms of the page wait when the server asks one of them to. */
@Injectable()
export class Cooldown {
  private readonly _seconds = signal(0);
  /** Until anything may be saved again. */
  readonly seconds = this._seconds.asReadonly();
  private ticking?: ReturnType<typeof setInterval>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.ticking));
  }

  /** False when the server asked for no such thing. `say` gets the sentence to show, anew each second. */
  begin(failure: unknown, say: (sentence: string) => void): boolean {
    const limit = rateLimitInfo(failure);
    if (!limit) return false;
    clearInterval(this.ticking);
    const show = (left: number) => {
      this._seconds.set(left);
      say(left > 0 ? `${limit.message} ${toPersianDigits(left)} ثانیه دیگر دوباره امتحان کن.` : '');
      if (left <= 0) clearInterval(this.ticking);
    };
    show(limit.seconds);
    this.ticking = setInterval(() => show(this.seconds() - 1), 1000);
    return true;
  }
}
