/*
 * Keeps one answer to whether the microphone may be used and publishes it as a signal. On the
 * phone the answer comes from the native plugin, in a browser from the permissions query, and both
 * are put into the app's own words before they are stored. A refusal can also be set directly,
 * without asking either of them.
 */
import { inject, Injectable, signal } from '@angular/core';
import { IS_NATIVE_VOICE, VOICE_NATIVE } from './voice-plugin';

export type MicPermission = 'unknown' | 'prompt' | 'granted' | 'blocked' | 'denied';

@Injectable({ providedIn: 'root' })
export class MicPermissionService {
  private readonly isNative = inject(IS_NATIVE_VOICE);
  private readonly native = inject(VOICE_NATIVE);
  private readonly _permission = signal<MicPermission>('unknown');
  readonly permission = this._permission.asReadonly();
  readonly canOpenSettings = this.isNative;
  /** How to allow the microphone again. */
  readonly recoveryGuidance = this.isNative
    ? 'در تنظیمات برنامه، بخش «مجوزها»، دسترسی میکروفون را روشن کنید.'
    : browserGuidance(navigator.userAgent.toLowerCase());

  /** Reads it without asking the user. */
  async check(): Promise<MicPermission> {
    if (this.isNative) return this.record((await this.native.checkPermissions()).microphone);
    try {
      const { state } = await navigator.permissions.query({ name: 'microphone' });
      return this.record(state);
    } catch {
      // Not every browser can be queried for the microphone; a query that throws counts as not yet
      // asked.
      return this.record('prompt');
    }
  }

  /** A browser asks by itself, when the microphone is first used. */
  async request(): Promise<MicPermission> {
    // Leaves the signal as it is.
    if (!this.isNative) return 'prompt';
    return this.record((await this.native.requestPermissions()).microphone);
  }

  async openSettings() {
    if (this.isNative) await this.native.openVoiceSettings();
  }

  markRefused() {
    this._permission.set(this.isNative ? 'blocked' : 'denied');
  }

  private record(state: string): MicPermission {
    // The platform's "denied" becomes "blocked" here; the app's own "denied" comes only from
    // markRefused in a browser. Any other word counts as "prompt".
    const permission = state === 'granted' ? 'granted' : state === 'denied' ? 'blocked' : 'prompt';
    this._permission.set(permission);
    return permission;
  }
}

export function browserGuidance(userAgent: string): string {
  if (userAgent.includes('firefox')) {
    return 'روی نشان قفل کنار آدرس سایت بزنید و در بخش «مجوزها» دسترسی میکروفون را مجاز کنید.';
  }
  // Chrome's user agent contains "safari" too, so that word alone does not tell them apart. The
  // text must already be in lower case.
  if (userAgent.includes('safari') && !userAgent.includes('chrome')) {
    return 'از منوی Safari وارد «تنظیمات برای این سایت» شوید و میکروفون را روی «اجازه» بگذارید.';
  }
  return 'روی نشان قفل کنار آدرس سایت بزنید و دسترسی میکروفون را روی «اجازه» بگذارید.';
}
