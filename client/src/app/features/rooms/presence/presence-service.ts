import { HttpClient } from '@angular/common/http';
import { inject, Injectable, signal, type OnDestroy } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import type { PresenceCounts } from '#contract/presence';
import type { ResponseEnvelope } from '#app/core/api/envelope';
import { environment } from '#app/core/environment';
import { hubUrl } from '#app/core/live/hub-url';
import { Restarts } from '#app/core/live/restarts';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { PresenceHubFactory } from './presence-hub-factory';

const POLL_MS = 30_000;

/** How many people are there, live or polled, as long as some screen shows it. */
@Injectable({ providedIn: 'root' })
export class PresenceService implements OnDestroy {
  private readonly http = inject(HttpClient);
  private readonly session = inject(AuthSessionService);
  private readonly factory = inject(PresenceHubFactory);

  private readonly _presence = signal<PresenceCounts | null>(null);
  private readonly _loaded = signal(false);
  private readonly _connected = signal(false);
  readonly presence = this._presence.asReadonly();
  readonly loaded = this._loaded.asReadonly();
  readonly connected = this._connected.asReadonly();

  private readonly watchers = new Set<object>();
  private readonly restarts = new Restarts(() => this.connect());
  private hub?: HubConnection;
  private polling?: ReturnType<typeof setInterval>;
  /** Changes whenever the last watcher leaves: what was begun before comes to nothing. */
  private run = {};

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
    void this.connect();
  }

  private stop() {
    const { hub } = this;
    this.run = {};
    this.restarts.reset();
    this.stopPolling();
    delete this.hub;
    this._connected.set(false);
    hub?.stop().catch(() => undefined);
  }

  private async connect() {
    const { run } = this;
    const whileCurrent = (step: () => void) => () => {
      if (run === this.run) step();
    };
    try {
      const hub = this.hub ?? (await this.build(whileCurrent));
      if (run !== this.run) return;
      this.hub = hub;
      await hub.start();
      whileCurrent(() => {
        this.takeOver();
        this.restarts.reset();
      })();
    } catch {
      whileCurrent(() => {
        this.fallBack();
        this.restarts.schedule();
      })();
    }
  }

  private async build(whileCurrent: (step: () => void) => () => void): Promise<HubConnection> {
    const hub = await this.factory.create(hubUrl('presence'), () => this.session.accessTokenFresh());
    hub.on('PresenceUpdated', (counts: PresenceCounts) => whileCurrent(() => this.take(counts))());
    hub.onreconnecting(whileCurrent(() => this.fallBack()));
    hub.onclose(whileCurrent(() => this.fallBack()));
    hub.onreconnected(whileCurrent(() => this.takeOver()));
    return hub;
  }

  private takeOver() {
    this._connected.set(true);
    this.stopPolling();
  }

  private fallBack() {
    this._connected.set(false);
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
    this.http.get<ResponseEnvelope<PresenceCounts>>(`${environment.apiUrl}/app/presence`).subscribe({
      next: ({ success, data }) => {
        // What the hub has said meanwhile is newer.
        if (success && data && this._presence() === known) this.take(data);
      },
      error: () => undefined,
    });
  }

  private take(counts: PresenceCounts) {
    this._presence.set(counts);
    this._loaded.set(true);
  }
}
