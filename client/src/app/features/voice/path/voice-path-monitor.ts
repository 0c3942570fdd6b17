/*
 * Keeps the state, scope and quality of a call's path in signals, from which the label and the
 * push-to-talk hint are computed. Raw samples go through moving averages into a score, and the
 * classifier turns that into a quality class, which may in turn change the state. The server's
 * status, lost or restored transport and migrations write the same state signal, so the latest
 * writer wins unless a guard holds it back. Between start and stop a timer sends heartbeats; path
 * reports go out as samples come in.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { VoiceNetworkMonitor } from '../device/voice-network-monitor';
import { VoiceSignaling } from '../voice-signaling';
import { connectionLabel, type PathState } from './connection-label';
import {
  MovingAverage,
  type PathSample,
  QualityClassifier,
  qualityScore,
  type QualityClass,
} from './quality';

export type PathKind = 'direct' | 'relay' | 'relay_tls';

const REPORT_EVERY = 2; // samples

/** The server's names that the client knows by another one. */
const serverPathStates: Partial<Record<string, PathState>> = {
  new: 'negotiating',
  negotiating: 'negotiating',
  global_active: 'global_active',
  degraded: 'degraded',
  dual_path: 'dual_path',
  migrating: 'migrating',
  domestic_active: 'domestic_active',
  recovering: 'recovering',
  offline: 'offline',
  ended: 'ended',
  failed: 'failed',
};

/** Judges how good the connection of the call is, and keeps the server posted. */
@Injectable({ providedIn: 'root' })
export class VoicePathMonitor {
  private readonly signaling = inject(VoiceSignaling);
  private readonly network = inject(VoiceNetworkMonitor);

  private readonly _state = signal<PathState>('negotiating');
  readonly state = this._state.asReadonly();
  private readonly _scope = signal<string | null>(null);
  readonly scope = this._scope.asReadonly();
  private readonly _quality = signal<QualityClass>('excellent');
  readonly quality = this._quality.asReadonly();
  private readonly _score = signal(1000);
  readonly score = this._score.asReadonly();
  private readonly _sample = signal<PathSample>({ rttMs: 0, lossPermille: 0, jitterMs: 0, bitrateBps: 0 });
  readonly sample = this._sample.asReadonly();
  readonly connection = computed(() => connectionLabel(this.state(), this.quality()));
  readonly suggestsPtt = computed(() => ['critical', 'resilient'].includes(this.quality()));

  private pathKind: PathKind = 'direct';
  private readonly averages = {
    rttMs: new MovingAverage(),
    lossPermille: new MovingAverage(),
    jitterMs: new MovingAverage(),
  };
  private readonly classifier = new QualityClassifier();
  private pathId?: string;
  private heartbeats?: ReturnType<typeof setInterval>;
  private unreported = 0;

  /**
   * The scope has to be set before activeState, which reads it to choose between the domestic and
   * the global state.
   */
  start(scope: string, heartbeatIntervalSeconds: number) {
    this._scope.set(scope);
    this._state.set(this.activeState());
    const pathId = newPathId();
    this.pathId = pathId;
    // A second start without a stop would otherwise leave the former timer running, beating for
    // the old path id.
    clearInterval(this.heartbeats);
    // At least one second apart: an interval of 0 becomes 1000 ms instead of a timer that fires
    // nonstop. A failed heartbeat is swallowed, and the next one simply tries again.
    this.heartbeats = setInterval(
      () => void this.signaling.heartbeat({ pathId }).catch(() => undefined),
      1000 * Math.max(1, heartbeatIntervalSeconds),
    );
  }

  stop() {
    clearInterval(this.heartbeats);
    // The next call must not inherit these averages. The signals keep their last values, so the
    // quality stays as it was until new samples are warm.
    for (const average of Object.values(this.averages)) average.reset();
    this.classifier.reset();
  }

  pushSample(raw: PathSample): QualityClass {
    const sample = {
      rttMs: this.averages.rttMs.push(raw.rttMs),
      lossPermille: this.averages.lossPermille.push(raw.lossPermille),
      jitterMs: this.averages.jitterMs.push(raw.jitterMs),
      bitrateBps: raw.bitrateBps,
    };
    // Sample and score are published from the first push on, before the averages are warm; just
    // the quality and the state wait.
    this._sample.set(sample);
    this._score.set(qualityScore(sample));
    // The three averages are pushed together, so one of them speaks for all. The first two samples
    // leave the quality alone, and the third is the first to be classified.
    if (!this.averages.rttMs.isWarm) return this.quality();
    this._quality.set(this.classifier.push(this.score()));
    this.reconcile();
    if (++this.unreported >= REPORT_EVERY) {
      this.unreported = 0;
      this.report(sample);
    }
    return this.quality();
  }

  applyServerStatus(status: string, scope: string | null, migrating: boolean) {
    if (scope) this._scope.set(scope);
    // A migration outranks the status. A status that is not in the table leaves the state as it
    // is.
    const state = migrating ? 'migrating' : serverPathStates[status];
    if (state) this._state.set(state);
  }

  transportLost() {
    if (!this.isOver()) this._state.set('recovering');
  }

  transportRestored() {
    if (!this.isOver()) this._state.set(this.activeState());
  }

  ended() {
    this.stop();
    this._state.set('ended');
  }

  async acknowledgeMigration(succeeded: boolean, reason?: string) {
    await this.signaling.migrateAck({ succeeded, ...(reason !== undefined && { reason }) });
    // Reached only once the server has taken the acknowledgement; if that call fails, the state
    // stays and the caller gets the error.
    if (succeeded) this._state.set(this.activeState());
  }

  setPathKind(kind: PathKind) {
    this.pathKind = kind;
  }

  private reconcile() {
    const state = this.state();
    // Quality may not end a migration or a recovery, nor revive a call that is over; those states
    // are left through the other methods.
    if (state === 'migrating' || state === 'recovering' || this.isOver()) return;
    const quality = this.quality();
    if (!this.network.online()) this._state.set('recovering');
    else if (quality === 'resilient') this._state.set('resilient');
    else if (quality === 'critical' || quality === 'degraded') {
      // Two paths at once already show as being improved, so middling quality doesn't overwrite
      // that state. The worst class, handled above, does.
      if (state !== 'dual_path') this._state.set('degraded');
    } else if (state === 'degraded' || state === 'resilient') this._state.set(this.activeState());
  }

  private report({ rttMs, lossPermille, jitterMs }: PathSample) {
    if (!this.pathId) return;
    const body = {
      pathId: this.pathId,
      scope: this.scope() ?? 'global',
      kind: this.pathKind,
      rttMs: Math.round(rttMs),
      lossPermille: Math.round(lossPermille),
      jitterMs: Math.round(jitterMs),
    };
    void this.signaling.pathReport(body).catch(() => undefined);
  }

  private activeState(): PathState {
    return this.scope() === 'domestic' ? 'domestic_active' : 'global_active';
  }

  private isOver(): boolean {
    return this.state() === 'ended' || this.state() === 'failed';
  }
}

/**
 * Gives 32 hex digits for 16 random bytes. Without the padding a byte such as 10 would be written
 * 'a' instead of '0a', and the length would vary.
 */
const newPathId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('');
