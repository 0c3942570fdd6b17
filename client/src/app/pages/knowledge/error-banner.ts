import { DestroyRef, inject, Injectable, signal } from '@angular/core';

const SHOWN_MS = 3500;

/** The line above the page that says what failed. */
@Injectable()
export class ErrorBanner {
  private readonly _text = signal('');
  readonly text = this._text.asReadonly();
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  /** Takes the place of what is shown. */
  flash(text: string) {
    this._text.set(text);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this._text.set(''), SHOWN_MS);
  }
}
