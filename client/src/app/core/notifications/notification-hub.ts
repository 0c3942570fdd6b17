/*
 * Passes what the live connection brings, and each return of the user, to one listener. connect()
 * sets that listener and starts the hub; disconnect() removes it first, so whatever comes later
 * reaches nobody. Returns are noticed in several ways, which all meet in returned(), where the
 * state of the connection decides what the listener is told.
 */
import { inject, Injectable } from '@angular/core';
import type { NotificationEvents, PushedNotification } from '#contract/notifications';
import { LiveHub } from '../live/live-hub';
import { NetworkHealth } from '../phone/network-health';
import { PhoneBridge } from '../phone/phone-bridge';
import type { AppPlugin } from '../phone/phone-plugins';
import { AuthSessionService } from '../session/auth-session-service';

/**
 * One return can set off several events at once; those within this time of the first are ignored.
 */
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
  private readonly bridge = inject(PhoneBridge);
  private readonly network = inject(NetworkHealth);
  private readonly hub = new LiveHub<NotificationEvents>('notifications', {
    serverTimeout: 120_000,
    keepAlive: 30_000,
    // Only a repeated connection can have missed something.
    connected: again => again && this.listener?.missedSome(),
  });
  readonly connected = this.hub.connected;

  private listener?: NotificationListener;
  /**
   * Stays true after disconnect(), as the page listeners are kept and a second sign-in must not
   * add them twice.
   */
  private isWatching = false;
  private syncedAt = 0;

  constructor() {
    this.hub.on('notification', event => this.listener?.arrived(event));
  }

  async connect(listener: NotificationListener) {
    if (!this.session.isAuthenticated()) return;
    if (!this.isWatching) this.watchReturns();
    // Set before the start, so that an event arriving right away finds it.
    this.listener = listener;
    await this.hub.start();
  }

  async disconnect() {
    delete this.listener;
    this.syncedAt = 0;
    await this.hub.stop();
  }

  /** A page that was away, maybe for hours and frozen, may have missed something. */
  private watchReturns() {
    this.isWatching = true;
    document.addEventListener('visibilitychange', () => document.hidden || this.returned());
    // A network that was lost is reason enough to check, so this passes over the pause.
    this.network.back.subscribe(() => this.returned(true));
    // A persisted page comes out of the browser's back/forward cache, where its scripts stood
    // still.
    addEventListener('pageshow', ({ persisted }) => persisted && this.returned());
    if (!this.bridge.isNative) return;
    const app = this.bridge.plugin<AppPlugin>('App');
    app.addListener('appStateChange', ({ isActive }) => isActive && this.returned()).catch(() => undefined);
  }

  private returned(isSure = false) {
    const now = Date.now();
    if (!this.listener || !this.session.isAuthenticated()) return;
    if (!isSure && now - this.syncedAt < RESYNC_PAUSE_MS) return;
    this.syncedAt = now;
    if (this.connected()) return this.listener.cameBack();
    // The listener catches up at once and does not wait for the connection.
    this.listener.missedSome();
    void this.hub.start();
  }
}
