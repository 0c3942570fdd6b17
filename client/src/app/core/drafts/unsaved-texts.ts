import { type DestroyRef, Injectable, signal } from '@angular/core';
import { Turns } from '#app/core/api/turns';
import { unsavedTextsKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';

type All = Record<string, object>;

/** What was typed and is not known to be on the server, kept on this device under a key for each. */
@Injectable({ providedIn: 'root' })
export class UnsavedTexts {
  readonly sending = new Turns();
  /** What this page has written, or is writing. */
  private readonly own = new Set<string>();
  private readonly changes = signal(0);
  /** Where the browser keeps nothing, or has no room left: for as long as the page is open. */
  private unkept?: All | undefined;

  get<T extends object>(key: string): T | undefined {
    this.changes();
    return this.read()[key] as T | undefined;
  }

  /** The keys that begin like this, the newest last, but for what is being written in another tab. */
  async waiting(start: string): Promise<string[]> {
    // Missing in pages without https.
    const { held = [] } = (await (navigator.locks as LockManager | undefined)?.query()) ?? {};
    const taken = held.map(({ name = '' }) => name).filter(name => !this.own.has(name));
    return Object.keys(this.read()).filter(key => key.startsWith(start) && !taken.includes(key));
  }

  /** Until then nobody else is offered this. */
  claim(key: string, until: DestroyRef) {
    this.own.add(key);
    if (until.destroyed) return;
    const isOver = new Promise<void>(resolve => until.onDestroy(() => resolve()));
    void (navigator.locks as LockManager | undefined)?.request(key, () => isOver);
  }

  keep(key: string, texts: object) {
    this.write([...this.others(key), [key, texts]]); // the newest stands last
  }

  drop(key: string) {
    this.write(this.others(key));
  }

  private others(key: string) {
    return Object.entries(this.read()).filter(([other]) => other !== key);
  }

  private write(entries: [string, object][]) {
    const all = Object.fromEntries(entries);
    if (!entries.length) storage.remove(unsavedTextsKey);
    const isKept = !entries.length || storage.write(unsavedTextsKey, JSON.stringify(all));
    this.unkept = isKept ? undefined : all;
    this.changes.update(count => count + 1);
  }

  /** Read anew each time, as another tab may have written. */
  private read(): All {
    return this.unkept ?? ((storage.readJson(unsavedTextsKey) ?? {}) as All);
  }
}
