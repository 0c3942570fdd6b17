import { signal } from '@angular/core';
import type { Observable, Subscription } from 'rxjs';
import { errorMessage, isUnauthorized } from '#app/core/api/error-message';

export interface LoadOptions {
  /** The user asked for it and is to see that it happens. */
  manual?: boolean;
  /** The load failed, and what was there stays. */
  onKept?: (() => void) | undefined;
}

/**
 * The data of one board. Another period's data stays in sight, dimmed, until the new one comes; the same period is
 * loaded again unseen.
 */
export class SectionLoader<T> {
  private readonly _data = signal<T | undefined>(undefined);
  private readonly _status = signal<'loading' | 'ready' | 'error'>('loading');
  private readonly _busy = signal(false);
  private readonly _pending = signal(false);
  private readonly _errorMessage = signal('');
  readonly data = this._data.asReadonly();
  readonly status = this._status.asReadonly();
  /** The user is to see that the data is about to change. */
  readonly busy = this._busy.asReadonly();
  readonly pending = this._pending.asReadonly();
  readonly errorMessage = this._errorMessage.asReadonly();

  private key = '';
  private running?: Subscription;

  load(request: Observable<T>, key = '', { manual = false, onKept }: LoadOptions = {}) {
    this.running?.unsubscribe();
    const hadData = this.data() !== undefined;
    const isSame = hadData && key === this.key;
    this._errorMessage.set('');
    if (!hadData) this._status.set('loading');
    this._busy.set(hadData && (!isSame || manual));
    this._pending.set(true);
    this.running = request.subscribe({
      next: data => {
        this.settle();
        this.key = key;
        this._data.set(data);
        this._status.set('ready');
      },
      error: (failure: unknown) => {
        this.settle();
        this._errorMessage.set(isUnauthorized(failure) ? '' : errorMessage(failure, ''));
        if (isSame) return onKept?.();
        this._data.set(undefined);
        this._status.set('error');
      },
    });
  }

  destroy() {
    this.running?.unsubscribe();
  }

  private settle() {
    this._busy.set(false);
    this._pending.set(false);
  }
}
