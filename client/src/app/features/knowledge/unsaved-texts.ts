import { inject, Injectable } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import type { Saving, SavingHandlers } from '#app/core/api/saving';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { unsavedTextsKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';

type Texts = Record<string, string>;

interface Handlers<T> extends Pick<SavingHandlers<T>, 'done'> {
  failed: (failure: unknown) => void;
}

/**
 * What was typed and could not be saved, until it is: its form shows it again when it is next opened, also after
 * the screen was left or the app was closed.
 */
@Injectable({ providedIn: 'root' })
export class UnsavedTexts {
  private readonly user = inject(AuthSessionService).user;

  /** The newest texts whose key begins like this, with their key. */
  find<T extends Texts>(start: string): [key: string, texts: T] | undefined {
    return Object.entries(this.read())
      .filter(([key]) => key.startsWith(start))
      .at(-1) as [string, T] | undefined;
  }

  keep(key: string, texts: Texts) {
    this.drop(key); // the newest stands last
    this.write({ ...this.read(), [key]: texts });
  }

  drop(key: string) {
    const { [key]: dropped, ...others } = this.read();
    if (dropped) this.write(others);
  }

  /** Runs the request that saves the texts, and keeps them if it fails. */
  save<T>(saving: Saving, key: string, texts: Texts, request: Observable<T>, handlers: Handlers<T>) {
    const userId = this.user()?.id;
    const keep = () => {
      if (this.user()?.id === userId) this.keep(key, texts); // nobody else shall read them
    };
    const guarded = request.pipe(tap({ next: () => this.drop(key), error: keep })); // whoever is still here
    saving.run(guarded, {
      done: handlers.done,
      failed: failure => {
        keep(); // without a network nothing was sent
        handlers.failed(failure);
        return true;
      },
    });
  }

  /** Read anew each time, as another tab may have written. */
  private read(): Record<string, Texts> {
    return (storage.readJson(unsavedTextsKey) ?? {}) as Record<string, Texts>;
  }

  private write(texts: Record<string, Texts>) {
    if (Object.keys(texts).length) storage.write(unsavedTextsKey, JSON.stringify(texts));
    else storage.remove(unsavedTextsKey);
  }
}
