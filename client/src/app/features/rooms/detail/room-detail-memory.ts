import { inject, Injectable } from '@angular/core';
import type { RoomDetail, RoomMemberPage } from '#contract/rooms';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';

const MAX_ROOMS = 6;
const LIFETIME_MS = 300_000;

export interface NumberedPage extends RoomMemberPage {
  /** From 0. */
  index: number;
}

export interface RoomDetailSnapshot {
  detail: RoomDetail;
  /** Undefined before the first members are there. */
  page: NumberedPage | undefined;
  cursors: (string | null)[];
  savedAt: number;
}

/** What was last seen of the rooms left lately, for whoever goes back to one. */
@Injectable({ providedIn: 'root' })
export class RoomDetailMemory {
  /** The newest last. */
  private readonly snapshots = new Map<string, RoomDetailSnapshot>();

  constructor() {
    inject(SignOutHooks).register(() => this.snapshots.clear());
  }

  save(roomId: string, snapshot: Omit<RoomDetailSnapshot, 'savedAt'>) {
    this.snapshots.delete(roomId);
    this.snapshots.set(roomId, { ...snapshot, savedAt: Date.now() });
    if (this.snapshots.size > MAX_ROOMS) this.snapshots.delete(this.snapshots.keys().next().value!);
  }

  /** It can be taken once. */
  take(roomId: string): RoomDetailSnapshot | null {
    const snapshot = this.snapshots.get(roomId);
    this.snapshots.delete(roomId);
    return snapshot && Date.now() - snapshot.savedAt < LIFETIME_MS ? snapshot : null;
  }
}
