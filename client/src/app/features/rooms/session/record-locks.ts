import { Injectable } from '@angular/core';
import { unlessInOtherTab } from '#app/core/unless-in-other-tab';

/**
 * Tells the tabs of a device which of them is at work on a study record. The browser lets go of it for a tab that
 * crashed or was closed.
 */
@Injectable({ providedIn: 'root' })
export class RecordLocks {
  /** In this tab, also where the browser has no locks. */
  private readonly held = new Set<string>();

  /** Runs the work, unless some tab is at work on the record. */
  async ifFree(id: string, work: () => Promise<unknown>) {
    if (this.held.has(id)) return;
    this.held.add(id);
    try {
      await unlessInOtherTab(`ketavo-room-session-${id}`, work);
    } finally {
      this.held.delete(id);
    }
  }
}
