import { Injectable } from '@angular/core';

const MEMORY_MS = 60_000;
const MAX_REMEMBERED = 200;

/** A notification may come over the hub and as a push message, and is shown once. */
@Injectable({ providedIn: 'root' })
export class NotificationDedupe {
  private readonly seen = new Map<string, number>(); // the oldest first

  /** Whether whoever asks may show it. */
  claim(id: string | null | undefined): boolean {
    if (!id) return true;
    const now = Date.now();
    for (const [old, at] of this.seen) {
      if (now - at <= MEMORY_MS && this.seen.size <= MAX_REMEMBERED) break;
      this.seen.delete(old);
    }
    if (this.seen.has(id)) return false;
    this.seen.set(id, now);
    return true;
  }

  clear() {
    this.seen.clear();
  }
}
