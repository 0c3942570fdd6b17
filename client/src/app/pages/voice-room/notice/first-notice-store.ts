/*
 * Remembers in the storage of the device which notices were seen, under one key for each pair of
 * kind and user.
 */
import { inject, Injectable } from '@angular/core';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { storage } from '#app/core/storage';

/** Which notices each user of this device has seen. */
@Injectable({ providedIn: 'root' })
export class FirstNoticeStore {
  private readonly session = inject(AuthSessionService);

  seen(kind: string): boolean {
    return storage.read(this.key(kind)) === '1';
  }

  markSeen(kind: string) {
    storage.write(this.key(kind), '1');
  }

  /**
   * The user is read on each call, so another account gets another key at once. Without a user the
   * key for 'voice' ends in voice_guest.
   */
  key(kind: string): string {
    return `ketavo_notice_${kind}_${this.session.user()?.id ?? 'guest'}`;
  }
}
