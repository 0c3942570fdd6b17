import { DestroyRef, inject, signal } from '@angular/core';
import type { Observable, Subscription } from 'rxjs';
import { errorMessage, isNetworkError } from '#app/core/api/error-message';
import type { ResponseEnvelope } from '#app/core/api/envelope';

const SLOW_AFTER = 5000;

export interface RequestHandlers<T> {
  /** The reply may still say that it was no success. */
  next: (reply: ResponseEnvelope<T>) => void;
  /** A refusal by the server. Returns true when nothing is left to say about it. */
  error?: (failure: unknown) => boolean | void;
  /** The run is over, whatever came of it. Called before the others. */
  settled?: () => void;
  fallback?: string;
}

/** Sends a form's requests, one at a time, and knows what to show meanwhile. Make it where you may inject. */
export class RequestState {
  private readonly _loading = signal(false);
  private readonly _error = signal('');
  private readonly _offline = signal(false);
  private readonly _slow = signal(false);
  readonly loading = this._loading.asReadonly();
  readonly error = this._error.asReadonly();
  /** The last request got no answer: it can be tried again. */
  readonly offline = this._offline.asReadonly();
  readonly slow = this._slow.asReadonly();

  private running?: Subscription;
  private slowTimer?: ReturnType<typeof setTimeout>;
  private again?: () => void;
  private waiting?: () => void;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.cancel());
  }

  /** Does nothing while a request is running. */
  run<T>(request: Observable<ResponseEnvelope<T>>, handlers: RequestHandlers<T>) {
    if (this.loading()) return;
    this.again = () => this.run(request, handlers);
    this.clear();
    if (!navigator.onLine) {
      this.showOffline();
      handlers.settled?.();
      return;
    }
    this._loading.set(true);
    this.slowTimer = setTimeout(() => this._slow.set(true), SLOW_AFTER);
    const end = (tell: () => void) => {
      this.settle();
      handlers.settled?.();
      tell();
      this.goOn();
    };
    this.running = request.subscribe({
      next: reply => end(() => handlers.next(reply)),
      error: (failure: unknown) =>
        end(() => {
          if (isNetworkError(failure)) this.showOffline();
          else if (!handlers.error?.(failure)) this.fail(errorMessage(failure, handlers.fallback));
        }),
    });
  }

  /** For what must not be lost while a request is running: it is done when that is over. */
  whenFree(action: () => void) {
    if (this.loading()) this.waiting = action;
    else action();
  }

  fail(text: string) {
    this._error.set(text);
  }

  /** For every edit of the form: what was said about the old input goes away. */
  clear() {
    this._error.set('');
    this._offline.set(false);
    this._slow.set(false);
  }

  retry() {
    this.again?.();
  }

  /** Forgets the running request: its reply changes nothing any more. */
  cancel() {
    this.running?.unsubscribe();
    this.waiting = undefined;
    this.settle();
  }

  private goOn() {
    const { waiting } = this;
    this.waiting = undefined;
    waiting?.();
  }

  private showOffline() {
    this._offline.set(true);
    this.fail('اینترنت وصل نیست.');
  }

  private settle() {
    this._loading.set(false);
    this._slow.set(false);
    clearTimeout(this.slowTimer);
  }
}
