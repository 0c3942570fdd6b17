import { Injectable } from '@angular/core';
import { defer, type Observable, tap } from 'rxjs';
import { unsavedTextsKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';

type Texts = Record<string, string>;

/**
 * What was typed and could not be saved, until it is: its form shows it again when it is next opened, also after
 * the screen was left or the app was closed.
 */
@Injectable({ providedIn: 'root' })
export class UnsavedTexts {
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

  /** Keeps the texts if the request that saves them fails. */
  guard<T>(key: string, texts: Texts, request: Observable<T>): Observable<T> {
    return defer(() => request.pipe(tap({ next: () => this.drop(key), error: () => this.keep(key, texts) })));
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
