import { inject, Injectable, signal } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import type { PushedNotification } from '#contract/notifications';
import { hubUrl } from '../live/hub-url';
import { Restarts } from '../live/restarts';
import { PhoneBridge } from '../phone/phone-bridge';
import type { AppPlugin } from '../phone/phone-plugins';
import { AuthSessionService } from '../session/auth-session-service';
import { HubConnectionFactory } from './hub-connection-factory';

const RESYNC_PAUSE_MS = 10_000;

export interface NotificationListener {
  arrived(event: PushedNotification): void;
  /** The connection was gone for a while and is back. */
  missedSome(): void;
  /** The user has returned to the app, and the connection held. */
  cameBack(): void;
}

/** The live connection that brings new notifications, kept up from sign-in to sign-out. */
@Injectable({ providedIn: 'root' })
export class NotificationHub {
  private readonly session = inject(AuthSessionService);
  private readonly factory = inject(HubConnectionFactory);
  private readonly phone = inject(PhoneBridge);
  private readonly _connected = signal(false);
  readonly connected = this._connected.asReadonly();

  private readonly restarts = new Restarts(() => this.start());
  private listener?: NotificationListener;
  private hub?: HubConnection;
  private starting = false;
  private hasBeenUp = false;
  private isWatching = false;
  private syncedAt = 0;
  /** Changes with each disconnecting: what was begun before that comes to nothing. */
  private run = {};

  async connect(listener: NotificationListener) {
    if (!this.session.isAuthenticated() || this.isActive()) return;
    if (!this.isWatching) this.watchReturns();
    this.listener = listener;
    this.restarts.reset();
    await this.start();
  }

  async disconnect() {
    const { hub } = this;
    this.run = {};
    this.restarts.reset();
    delete this.hub;
    delete this.listener;
    this.starting = this.hasBeenUp = false;
    this.syncedAt = 0;
    this._connected.set(false);
    await hub?.stop().catch(() => undefined);
  }

  private isActive(): boolean {
    const state: string = this.hub?.state ?? 'Disconnected';
    return this.starting || state !== 'Disconnected';
  }

  private async start() {
    if (!this.session.isAuthenticated() || this.isActive()) return;
    const { run } = this;
    this.starting = true;
    try {
      const hub = this.hub ?? (await this.build(run));
      if (run !== this.run) return;
      this.hub = hub;
      await hub.start();
      if (run !== this.run) return;
      this._connected.set(true);
      this.restarts.reset();
      if (this.hasBeenUp) this.listener?.missedSome();
      this.hasBeenUp = true;
    } catch {
      if (run === this.run) this.restarts.schedule();
    } finally {
      if (run === this.run) this.starting = false;
    }
  }

  private async build(run: object): Promise<HubConnection> {
    const token = () => this.session.accessTokenFresh().catch(() => this.session.getAccessToken() ?? '');
    const hub = await this.factory.create(hubUrl('notifications'), token);
    const whileCurrent = (step: () => void) => () => {
      if (run === this.run) step();
    };
    hub.on('notification', (event: PushedNotification) => {
      if (run === this.run) this.listener?.arrived(event);
    });
    hub.onreconnecting(whileCurrent(() => this._connected.set(false)));
    hub.onreconnected(
      whileCurrent(() => {
        this._connected.set(true);
        this.listener?.missedSome();
      }),
    );
    hub.onclose(
      whileCurrent(() => {
        this._connected.set(false);
        if (this.session.isAuthenticated()) this.restarts.schedule();
      }),
    );
    return hub;
  }

  /** A page that was away, maybe for hours and frozen, may have missed something. */
  private watchReturns() {
    this.isWatching = true;
    document.addEventListener('visibilitychange', () => document.hidden || this.returned());
    addEventListener('pageshow', ({ persisted }) => persisted && this.returned());
    if (!this.phone.isNative) return;
    const app = this.phone.plugin<AppPlugin>('App');
    app.addListener('appStateChange', ({ isActive }) => isActive && this.returned()).catch(() => undefined);
  }

  private returned() {
    const now = Date.now();
    if (!this.listener || !this.session.isAuthenticated() || now - this.syncedAt < RESYNC_PAUSE_MS) return;
    this.syncedAt = now;
    if (this.connected()) return this.listener.cameBack();
    this.listener.missedSome();
    this.restarts.reset();
    void this.start();
  }
}
