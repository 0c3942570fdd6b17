import { inject, Injectable, signal } from '@angular/core';
import { PhoneBridge } from './phone-bridge';
import type { NetworkPlugin } from './phone-plugins';

const FAILURES_OF_A_WEAK_NETWORK = 3;

/** Whether the network is there, and whether anything comes through it. */
@Injectable({ providedIn: 'root' })
export class NetworkHealth {
  private readonly plugin = inject(PhoneBridge).plugin<NetworkPlugin>('Network');
  private readonly _online = signal(true);
  private readonly _ready = signal(false);
  private readonly _weak = signal(false);
  readonly online = this._online.asReadonly();
  readonly ready = this._ready.asReadonly();
  readonly weak = this._weak.asReadonly();
  private failures = 0;

  async watch() {
    await this.recheck();
    this._ready.set(true);
    try {
      await this.plugin.addListener('networkStatusChange', ({ connected }) => this._online.set(connected));
    } catch {
      addEventListener('online', () => this._online.set(true));
      addEventListener('offline', () => this._online.set(false));
    }
  }

  async recheck() {
    const status = await this.plugin.getStatus().catch(() => ({ connected: navigator.onLine }));
    this._online.set(status.connected);
  }

  report(answered: boolean) {
    if (answered) this.failures = 0;
    else if (this.online()) this.failures++;
    this._weak.set(this.failures >= FAILURES_OF_A_WEAK_NETWORK);
  }
}
