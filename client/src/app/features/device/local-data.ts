import { DestroyRef, inject, Injectable } from '@angular/core';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { OwedSignOut } from '#app/core/session/owed-sign-out';
import { RELOAD_PAGE } from '#app/core/session/reload-page';
import { storage, tabStorage } from '#app/core/storage';
import { ActivityTimerService } from '../timer/engine/activity-timer-service';

const CHANNEL = 'ketavo-local-data';
const VOICE_KEYS = 'ketavo-voice-keys';
const LONGEST_GOODBYE = 5000;

/** All that the app keeps in this browser, in every tab of it. */
@Injectable({ providedIn: 'root' })
export class LocalData {
  private readonly session = inject(AuthSessionService);
  private readonly timer = inject(ActivityTimerService);
  private readonly reloadPage = inject(RELOAD_PAGE);
  private readonly owedSignOut = new OwedSignOut();
  private readonly channel = 'BroadcastChannel' in window ? new BroadcastChannel(CHANNEL) : null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.channel?.close());
  }

  /** Lets this tab forget everything, too, when another one clears the device. */
  listen() {
    this.channel?.addEventListener('message', () => this.wipe());
  }

  /** Signs out, and starts anew with nothing. */
  async clear() {
    const tooLong = new Promise(resolve => setTimeout(resolve, LONGEST_GOODBYE));
    await Promise.race([this.session.logout(), tooLong]);
    this.channel?.postMessage('clear');
    this.wipe();
  }

  /** Every tab does so itself once it writes nothing any more, or what a running timer writes would come back. */
  private wipe() {
    this.timer.stopWriting();
    this.owedSignOut.keepThrough(() => storage.clear());
    tabStorage.clear();
    try {
      indexedDB.deleteDatabase(VOICE_KEYS);
    } catch {
      // There is none in this browser.
    }
    this.reloadPage();
  }
}
