import { inject, Injectable, signal } from '@angular/core';
import type { VoiceJoin } from '#contract/voice';
import { within } from '#app/core/within';
import { VoiceNetworkMonitor } from '../device/voice-network-monitor';
import { IS_NATIVE_VOICE, VOICE_NATIVE } from '../device/voice-plugin';
import { VoiceKeyService } from '../keys/voice-key-service';
import { VoiceMediaEngine } from '../media/voice-media-engine';
import { VoicePathMonitor } from '../path/voice-path-monitor';
import { VoiceSignaling } from '../voice-signaling';

/** Gives the result of a step, and fails if the call has come to an end meanwhile. */
export type CallStep = <T>(work: Promise<T>) => Promise<T>;

const SAMPLE_MS = 2_000;
/** For the server's answer, where the sound still seems to pass. */
const ANSWER_TIMEOUT_MS = 2_000;

/** Everything between a place in a call and its sound: the hub, the keys, the phone's audio and the media server. */
@Injectable({ providedIn: 'root' })
export class CallConnection {
  private readonly signaling = inject(VoiceSignaling);
  private readonly path = inject(VoicePathMonitor);
  private readonly keys = inject(VoiceKeyService);
  private readonly engine = inject(VoiceMediaEngine);
  private readonly native = inject(VOICE_NATIVE);
  private readonly isNative = inject(IS_NATIVE_VOICE);
  private readonly network = inject(VoiceNetworkMonitor);

  private readonly _foregroundService = signal(true);
  readonly foregroundService = this._foregroundService.asReadonly();
  private sampling?: ReturnType<typeof setInterval> | undefined;
  private wasConnected = true;

  async open(
    { sessionId, epoch, identity, e2eeMode, sfu, protocol, iceServers, audio }: VoiceJoin,
    roomId: string,
    { speakerphone, isRecovery }: { speakerphone: boolean; isRecovery: boolean },
    step: CallStep,
  ) {
    const isEncrypted = e2eeMode !== 'disabled';
    this.keys.setMode(e2eeMode);
    this.keys.configureSession(sessionId, roomId);
    await step(this.signaling.attach(sessionId, epoch, identity));
    this.path.start(sfu.scope, protocol.heartbeatIntervalSeconds);
    if (isRecovery) this.path.transportLost();
    if (isEncrypted) await step(this.keys.loadFor(sessionId, 0));
    const { foregroundService } = await step(this.native.startSession({ speakerphone }));
    if (!isRecovery) this._foregroundService.set(!this.isNative || foregroundService);
    await step(this.engine.connect(sfu, iceServers, audio, isEncrypted));
  }

  /** Whether the sound can pass and the server answers, which it doesn't through a line that is gone. */
  async isAlive(): Promise<boolean> {
    return (
      this.engine.isConnected() && (await within(this.signaling.reachServer(), ANSWER_TIMEOUT_MS, false))
    );
  }

  /** Judges from now on how the sound fares. */
  startSampling() {
    this.wasConnected = true;
    clearInterval(this.sampling);
    this.sampling = setInterval(() => void this.takeSample().catch(() => undefined), SAMPLE_MS);
  }

  async close() {
    clearInterval(this.sampling);
    this.sampling = undefined;
    this.path.stop();
    this.keys.reset();
    await Promise.allSettled([
      this.engine.teardown(),
      this.signaling.disconnect(),
      this.native.stopSession(),
      this.network.stop(),
    ]);
  }

  private async takeSample() {
    const isConnected = this.engine.isConnected();
    if (isConnected !== this.wasConnected) {
      if (isConnected) this.path.transportRestored();
      else this.path.transportLost();
      this.wasConnected = isConnected;
    }
    const sample = await this.engine.sampleTransport();
    if (!sample || !this.sampling) return;
    this.path.setPathKind(this.engine.pathKind());
    this.path.pushSample(sample);
  }
}
