import { type Observable, tap } from 'rxjs';
import type { NewId } from '#app/core/api/new-id';
import type { SavingHandlers } from '#app/core/api/saving';
import { Draft, isSame } from './draft';
import { isBlank } from './unsaved-texts';

/**
 * The form of a list to which one adds. It is empty once its thing is on its way, so that whatever is typed then is the
 * next one. What could not be saved is back in it.
 */
export class Additions<Name extends string> extends Draft<Name> {
  override save<T>(ask: (newId: NewId) => Observable<T>, handlers: SavingHandlers<T>) {
    const [key, sent] = [this.key, this.typed()];
    const request = this.prepare(ask, {
      done: data => {
        if (this.key === key && isSame(sent, this.typed())) this.empty();
        handlers.done?.(data);
      },
    });
    this.empty();
    if (this.saving.busy()) return; // the outbox sends it after the one that is on its way
    const sendNext = () => this.outbox.sendAgain(); // however this one ends
    this.saving.run(request.pipe(tap({ complete: sendNext, error: sendNext })), {
      ...handlers,
      failed: failure => {
        if (isBlank(this.typed())) this.become(sent, key);
        return handlers.failed?.(failure);
      },
    });
  }

  /** Whoever closes the form goes on with something else. */
  override discard() {
    super.discard();
    this.empty();
  }

  private empty() {
    this.become(Object.fromEntries(Object.keys(this.fields).map(name => [name, ''])));
  }
}
