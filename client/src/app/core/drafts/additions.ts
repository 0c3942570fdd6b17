import type { WritableSignal } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import type { NewId } from '#app/core/api/new-id';
import type { SavingHandlers } from '#app/core/api/saving';
import { Draft, isSame } from './draft';
import { isBlank, type Texts } from './unsaved-texts';

/** The form of a list to which one adds: what is typed while one thing is being saved is the next one. */
export class Additions<Name extends string> extends Draft<Name> {
  private sent?: Texts;

  override save<T>(ask: (newId: NewId) => Observable<T>, handlers: SavingHandlers<T>) {
    const sent = this.typed();
    const isBusy = this.saving.busy();
    if (isBusy && this.sent && isSame(sent, this.sent)) return; // a double tap
    this.sent = sent;
    const { key } = this;
    const request = this.prepare(ask, handlers);
    this.become(sent);
    if (isBusy) return this.clearSaved(); // the outbox sends it after the one that is on its way
    const sendNext = () => this.outbox.sendAgain(); // however this one ends
    this.saving.run(request.pipe(tap({ complete: sendNext, error: sendNext })), {
      ...handlers,
      failed: failure => {
        this.takeBack(key, sent);
        return handlers.failed?.(failure);
      },
    });
  }

  /** Empties what is still as it was saved, for the next entry. */
  clearSaved() {
    for (const [name, field] of Object.entries<WritableSignal<string>>(this.fields)) {
      if (field() === this.sent?.[name]) field.set('');
    }
  }

  /** Whoever closes the form goes on with something else. */
  override discard() {
    super.discard();
    this.become(Object.fromEntries(Object.keys(this.fields).map(name => [name, ''])));
  }

  /** The form is about that thing again, unless it holds another one. */
  private takeBack(key: string, sent: Texts) {
    const typed = this.typed();
    if (isBlank(typed) ? this.isKept(key) : isSame(typed, sent)) this.become(sent, key);
  }
}
