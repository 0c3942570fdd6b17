import { computed, Injectable } from '@angular/core';
import type { ContentEndpoints } from '#contract/content';
import { loading } from '#app/core/api/loading';
import { serverApi } from '#app/core/api/server-api';

/** The announcements, and which of them the student has opened. */
@Injectable({ providedIn: 'root' })
export class MagnetService {
  private readonly ask = serverApi<ContentEndpoints>();
  private readonly list = loading({ ask: () => this.ask('GET /content/magnets'), lazy: true });
  readonly magnets = computed(() => this.list.data() ?? []);
  /** Whether any answer has come yet. */
  readonly loaded = computed(() => this.list.phase() !== 'loading');

  load() {
    this.list.reload();
  }

  markSeen(id: string) {
    if (!this.magnets().some(magnet => magnet.id === id && !magnet.isSeen)) return;
    this.list.change(all => all.map(each => (each.id === id ? { ...each, isSeen: true } : each)));
    this.ask('POST /content/magnets/:id/seen', { path: { id }, body: {} }).subscribe({
      error: () => undefined, // the next list says how it is
    });
  }
}
