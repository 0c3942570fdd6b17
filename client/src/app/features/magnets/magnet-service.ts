import { inject, Injectable, signal } from '@angular/core';
import type { ContentEndpoints, Magnet } from '#contract/content';
import { serverApi } from '#app/core/api/server-api';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';

/** The announcements, and which of them the student has opened. */
@Injectable({ providedIn: 'root' })
export class MagnetService {
  private readonly ask = serverApi<ContentEndpoints>();
  private readonly _magnets = signal<Magnet[]>([]);
  private readonly _loaded = signal(false);
  readonly magnets = this._magnets.asReadonly();
  /** Whether any answer has come yet. */
  readonly loaded = this._loaded.asReadonly();
  private newest?: object;

  constructor() {
    inject(SignOutHooks).register(() => {
      delete this.newest;
      this._magnets.set([]);
      this._loaded.set(false);
    });
  }

  load() {
    const request = (this.newest = {});
    const settle = (magnets: Magnet[]) => {
      if (request !== this.newest) return;
      this._magnets.set(magnets);
      this._loaded.set(true);
    };
    this.ask('GET /content/magnets').subscribe({ next: settle, error: () => settle(this.magnets()) });
  }

  markSeen(id: string) {
    if (!this.magnets().some(magnet => magnet.id === id && !magnet.isSeen)) return;
    this._magnets.update(all => all.map(each => (each.id === id ? { ...each, isSeen: true } : each)));
    this.ask('POST /content/magnets/:id/seen', { path: { id }, body: {} }).subscribe({
      error: () => undefined, // the next list says how it is
    });
  }
}
