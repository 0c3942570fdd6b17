import { Injectable } from '@angular/core';
import { Turns } from '#app/core/api/turns';
import { unsavedTextsKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';

export type Texts = Record<string, string>;

export const isBlank = (texts: Texts) => !Object.values(texts).some(text => text.trim());

/** What was typed and is not known to be on the server, kept on this device under a key for each. */
@Injectable({ providedIn: 'root' })
export class UnsavedTexts {
  readonly sending = new Turns();
  private readonly claimed = new Set<string>();
  /** Where the browser keeps nothing, or has no room left: for as long as the page is open. */
  private unkept?: Record<string, Texts> | undefined;

  get(key: string): Texts | undefined {
    return this.read()[key];
  }

  /** The keys that begin like this, the newest last, but for what is just being sent. */
  waiting(start: string): string[] {
    return Object.keys(this.read()).filter(key => key.startsWith(start) && !this.sending.has(key));
  }

  /** For as long as this page is open nobody else writes this, or somebody does already. */
  claim(key: string, isTaken: () => void) {
    if (this.claimed.has(key)) return;
    this.claimed.add(key);
    const keep = (lock: Lock | null) => (lock ? new Promise(() => {}) : isTaken());
    // Missing in pages without https.
    void (navigator.locks as LockManager | undefined)?.request(key, { ifAvailable: true }, keep);
  }

  /** Texts of which nothing is left are forgotten. */
  keep(key: string, texts: Texts) {
    const others = Object.entries(this.read()).filter(([other]) => other !== key);
    const all = Object.fromEntries(isBlank(texts) ? others : [...others, [key, texts]]); // the newest stands last
    const isEmpty = !Object.keys(all).length;
    if (isEmpty) storage.remove(unsavedTextsKey);
    const isKept = isEmpty || storage.write(unsavedTextsKey, JSON.stringify(all));
    this.unkept = isKept ? undefined : all;
  }

  drop(key: string) {
    this.keep(key, {});
  }

  move(from: string, to: string) {
    const texts = this.get(from);
    this.drop(from);
    if (texts) this.keep(to, texts);
  }

  /** Read anew each time, as another tab may have written. */
  private read(): Record<string, Texts> {
    return this.unkept ?? ((storage.readJson(unsavedTextsKey) ?? {}) as Record<string, Texts>);
  }
}
