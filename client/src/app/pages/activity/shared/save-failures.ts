import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { formErrors, isNetworkError, isUnauthorized, rateLimitInfo } from '#app/core/api/error-message';
import type { FormField, FormProblems } from './form-problems';

/** By the server's names. */
export const detailFields: Record<string, FormField> = {
  totalTests: 'tests',
  correctTests: 'tests',
  notes: 'notes',
  subjectName: 'subject',
};

/** Tells the page's forms why something was not saved, and makes all of them wait when the server asks for it. */
@Injectable()
export class SaveFailures {
  private readonly _cooldown = signal(0);
  /** Seconds until anything may be saved again. */
  readonly cooldown = this._cooldown.asReadonly();
  private ticking?: ReturnType<typeof setInterval>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.ticking));
  }

  reportFailure(
    problems: FormProblems,
    failure: unknown,
    fieldNames: Record<string, FormField>,
    fallback: string,
    networkFallback: string,
  ) {
    problems.clear();
    if (isUnauthorized(failure)) return; // the session has ended, which is told elsewhere
    const limit = rateLimitInfo(failure);
    if (limit) return this.startCooldown(limit.seconds, limit.message, problems);
    if (isNetworkError(failure)) return problems.general.set(networkFallback);
    const { fields, general } = formErrors(failure, fieldNames, fallback);
    problems.fields.set(fields);
    problems.general.set(general);
  }

  private startCooldown(seconds: number, message: string, { general }: FormProblems) {
    clearInterval(this.ticking);
    const show = (left: number) => {
      this._cooldown.set(left);
      general.set(left > 0 ? `${message} ${toPersianDigits(left)} ثانیه دیگر دوباره امتحان کن.` : '');
      if (left <= 0) clearInterval(this.ticking);
    };
    show(seconds);
    this.ticking = setInterval(() => show(this.cooldown() - 1), 1000);
  }
}
