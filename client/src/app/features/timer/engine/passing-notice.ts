/*
 * Holds a flag that raise sets and a timeout takes back.
 */
import { signal } from '@angular/core';

/** True for a while after it was raised. */
export class PassingNotice {
  private readonly _shown = signal(false);
  readonly shown = this._shown.asReadonly();
  private timeout?: ReturnType<typeof setTimeout>;

  constructor(private readonly ms: number) {}

  raise() {
    // Cancels the earlier timeout, which would otherwise end a notice raised again too soon.
    this.clear();
    this._shown.set(true);
    this.timeout = setTimeout(() => this._shown.set(false), this.ms);
  }

  clear() {
    clearTimeout(this.timeout);
    this._shown.set(false);
  }
}
