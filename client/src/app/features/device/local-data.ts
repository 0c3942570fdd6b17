import { DestroyRef, inject, Injectable } from '@angular/core';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UnconfirmedSignOut } from '#app/core/session/unconfirmed-sign-out';
import { RELOAD_PAGE } from '#app/core/session/reload-page';
import { userStorageKeys } from '#app/core/session/storage-keys';
import { storage, tabStorage } from '#app/core/storage';
import { within } from '#app/core/within';

const CHANNEL = 'ketavo-local-data';
const VOICE_KEYS = 'ketavo-voice-keys';
const SIGN_OUT_TIMEOUT_MS = 5000;
const DELETION_TIMEOUT_MS = 1000;

/** All that the app keeps in this browser. Where it exists, its tab forgets everything when another one clears it. */
@Injectable({ providedIn: 'root' })
export class LocalData {
  private readonly session = inject(AuthSessionService);
  private readonly reloadPage = inject(RELOAD_PAGE);
  private readonly unconfirmedSignOut = new UnconfirmedSignOut();
  private readonly channel = 'BroadcastChannel' in window ? new BroadcastChannel(CHANNEL) : null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.channel?.close());
    this.channel?.addEventListener('message', () => {
      // A tab that was frozen hears it late, when somebody may have signed in again.
      const isLate = userStorageKeys.some(key => storage.read(key) !== null);
      this.wipe(!isLate);
      this.startAnew();
    });
  }

  /** Signs out, and starts anew with nothing. */
  async clear() {
    await within(this.session.logout(true), SIGN_OUT_TIMEOUT_MS, undefined);
    this.channel?.postMessage('clear');
    this.wipe();
    await within(deleteDatabase(VOICE_KEYS), DELETION_TIMEOUT_MS, undefined);
    this.startAnew();
  }

  /** Every tab does so itself, or what a running timer writes would come back. */
  private wipe(withDevice = true) {
    if (withDevice) this.unconfirmedSignOut.keepWhile(() => storage.clear());
    tabStorage.clear();
    storage.close();
    tabStorage.close();
  }

  private startAnew() {
    history.replaceState(null, '', '/auth/login');
    this.reloadPage();
  }
}

function deleteDatabase(name: string): Promise<void> {
  return new Promise(resolve => {
    try {
      const request = indexedDB.deleteDatabase(name);
      request.onsuccess = request.onerror = () => resolve();
    } catch {
      resolve(); // this browser has none
    }
  });
}
