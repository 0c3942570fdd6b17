import { signal } from '@angular/core';
import { type Observable, of, switchMap, tap } from 'rxjs';
import type { SavingHandlers } from '#app/core/api/saving';
import { Draft, isEqual } from './draft';

/**
 * A form about one thing, which is new or stored already. Of a stored one it shows what the server has: what was typed
 * before and not saved is only `offered`. What is typed after it was saved belongs to the same thing.
 */
export class RecordDraft<Form extends object, Stored extends { id: string }> extends Draft<Form> {
  private readonly _stored = signal<Stored | null>(null);
  /** As it is on the server; null for a new one. */
  readonly stored = this._stored.asReadonly();

  constructor(
    private readonly kind: string,
    start: Form,
    stored: Stored | null,
  ) {
    super(placeOf(kind, stored), start, !stored);
    this._stored.set(stored);
  }

  /** `ask` gives the request that changes what is stored, or makes something new with that key. */
  saveRecord(
    ask: (form: Form, stored: Stored | null, key: string) => Observable<Stored>,
    handlers: SavingHandlers<Stored> = {},
  ) {
    const now = this.value();
    const send = (form: Form, key: string) =>
      ask(form, this.stored(), key).pipe(
        tap(stored => {
          this.start.set(form);
          this.follow(stored);
        }),
      );
    this.save((tried, key) => {
      if (this.stored()) return send(now, key);
      // What was tried before may be there already, and was written on since.
      return send(tried, key).pipe(switchMap(stored => (isEqual(tried, now) ? of(stored) : send(now, key))));
    }, handlers);
  }

  /** Here it belongs to the same thing. */
  protected override beginNext() {}

  /** From now on the form is about this, or about something new. */
  protected follow(stored: Stored | null) {
    const isOther = stored?.id !== this.stored()?.id;
    this._stored.set(stored);
    if (isOther) this.moveTo(placeOf(this.kind, stored));
  }
}

const placeOf = (kind: string, stored: { id: string } | null) => `${kind}/${stored?.id ?? 'new'}`;
