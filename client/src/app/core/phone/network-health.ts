import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { firstValueFrom, Subject } from 'rxjs';
import type { AppEndpoints } from '#contract/app';
import { isLineFailure } from '../api/error-message';
import { serverApi } from '../api/server-api';
import { Restarts } from '../live/restarts';
import { PhoneBridge } from './phone-bridge';
import type { NetworkPlugin } from './phone-plugins';

const FAILURES_OF_A_WEAK_NETWORK = 3;
const CHECK_TIMEOUT_MS = 6000;
/** What is lost so soon after the server has answered belongs to the same trouble: the pauses go on growing. */
const SAME_TROUBLE_MS = 30_000;

/**
 * Whether the network is there, and whether anything comes through it. After each loss it asks the server by itself,
 * with growing pauses and only while the page is seen, until that answers.
 */
@Injectable({ providedIn: 'root' })
export class NetworkHealth {
  private readonly plugin = inject(PhoneBridge).plugin<NetworkPlugin>('Network');
  private readonly _online = signal(true);
  private readonly _ready = signal(false);
  private readonly _weak = signal(false);
  readonly online = this._online.asReadonly();
  readonly ready = this._ready.asReadonly();
  readonly weak = this._weak.asReadonly();
  private readonly _back = new Subject<void>();
  /** The server answers again after something was lost: whatever is still missing is to be asked for now. */
  readonly back = this._back.asObservable();

  private readonly ask = serverApi<AppEndpoints>();
  private readonly checks = new Restarts(() => this.check());
  private failures = 0;
  private calmAt = Infinity;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.checks.reset());
  }

  async watch() {
    await this.recheck();
    this._ready.set(true);
    try {
      await this.plugin.addListener('networkStatusChange', ({ connected }) => this.takeStatus(connected));
    } catch {
      addEventListener('online', () => this.takeStatus(true));
      addEventListener('offline', () => this.takeStatus(false));
    }
  }

  async recheck() {
    const status = await this.plugin.getStatus().catch(() => ({ connected: navigator.onLine }));
    this.takeStatus(status.connected);
  }

  /** Something was lost on its way to the server or back. */
  noticeLoss() {
    if (performance.now() > this.calmAt) this.checks.reset();
    this.calmAt = Infinity;
    this.checks.schedule();
  }

  /** Asks the device, then the server. The interceptor hears whether that answers. */
  async check() {
    await this.recheck();
    if (!this.online()) return;
    const answer = firstValueFrom(this.ask('GET /app/version', { timeout: CHECK_TIMEOUT_MS }));
    if (await answer.then(() => false, isLineFailure)) return;
    this.calmAt = performance.now() + SAME_TROUBLE_MS;
    this._back.next();
  }

  report(answered: boolean) {
    if (answered) this.failures = 0;
    else if (this.online()) this.failures++;
    this._weak.set(this.failures >= FAILURES_OF_A_WEAK_NETWORK);
  }

  private takeStatus(isConnected: boolean) {
    this._online.set(isConnected);
    if (!isConnected) this.noticeLoss();
  }
}
