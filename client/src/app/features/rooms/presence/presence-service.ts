import { Injectable, signal, type OnDestroy } from '@angular/core';
import type { PresenceCounts, PresenceEndpoints, PresenceEvents } from '#contract/presence';
import { serverApi } from '#app/core/api/server-api';
import { LiveHub } from '#app/core/live/live-hub';

const POLL_MS = 30_000;

/** How many people are there, live or polled, as long as some screen shows it. */
@Injectable({ providedIn: 'root' })
export class PresenceService implements OnDestroy {
  private readonly ask = serverApi<PresenceEndpoints>();
  /** Once it is closed, the counts are asked for until somebody begins to watch anew. */
  private readonly hub = new LiveHub<PresenceEvents>('presence', {
    tries: 5,
    restarts: after => after === 'failed start',
    connected: () => this.stopPolling(),
    lost: () => this.fallBack(),
  });

  private readonly _presence = signal<PresenceCounts | null>(null);
  private readonly _loaded = signal(false);
  readonly presence = this._presence.asReadonly();
  readonly loaded = this._loaded.asReadonly();
  readonly connected = this.hub.connected;

  private readonly watchers = new Set<object>();
  private polling?: ReturnType<typeof setInterval>;

  constructor() {
    this.hub.on('PresenceUpdated', counts => this.take(counts));
  }

  /** Returns what ends the watching. */
  watch(): () => void {
    const watcher = {};
    this.watchers.add(watcher);
    if (this.watchers.size === 1) this.start();
    return () => {
      if (this.watchers.delete(watcher) && this.watchers.size === 0) this.stop();
    };
  }

  ngOnDestroy() {
    this.watchers.clear();
    this.stop();
  }

  private start() {
    this.fallBack();
    void this.hub.start();
  }

  private stop() {
    this.stopPolling();
    void this.hub.stop();
  }

  private fallBack() {
    if (this.polling) return;
    this.read();
    this.polling = setInterval(() => this.read(), POLL_MS);
  }

  private stopPolling() {
    clearInterval(this.polling);
    delete this.polling;
  }

  private read() {
    const known = this._presence();
    this.ask('GET /app/presence').subscribe({
      next: counts => {
        // What the hub has said meanwhile is newer.
        if (this._presence() === known) this.take(counts);
      },
      error: () => undefined,
    });
  }

  private take(counts: PresenceCounts) {
    this._presence.set(counts);
    this._loaded.set(true);
  }
}
