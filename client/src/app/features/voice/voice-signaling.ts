import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { FRAME_LIMIT, FRAME_VERSION } from '#contract/rules/voice';
import type { ControlFrame, VoiceHubEvents, VoiceHubMethods } from '#contract/voice';
import { LiveHub } from '#app/core/live/live-hub';
import { VoiceError } from './voice-error';

export type SignalingState = 'connecting' | 'connected' | 'reconnecting' | 'disconnected';

type EventName = keyof VoiceHubEvents;
/** What the hub told: its name, and its arguments as they came. */
export type VoiceHubEvent = { [Name in EventName]: [name: Name, ...args: VoiceHubEvents[Name]] }[EventName];

const EVENTS: EventName[] = [
  'VoiceRoster',
  'VoiceParticipant',
  'VoiceKeyGeneration',
  'VoiceRemoved',
  'VoiceSessionEnded',
  'VoiceHeartbeatAck',
  'VoiceError',
];

/** The live connection of a call, beside its sound: what the server tells, and numbered frames to it. */
@Injectable({ providedIn: 'root' })
export class VoiceSignaling {
  private readonly hub = new LiveHub<VoiceHubEvents, VoiceHubMethods>('voice', {
    delays: [0, 2_000, 5_000, 10_000, 30_000],
    tries: 5,
    restarts: () => false, // the call is joined anew instead
    connected: again => again && this.comeBack(),
    lost: isClosed => this.state$.next(isClosed ? 'disconnected' : 'reconnecting'),
  });
  readonly events$ = new Subject<VoiceHubEvent>();
  readonly state$ = new Subject<SignalingState>();

  private attached: { sessionId: string; identity: string } | null = null;
  private epoch = 1;
  private sequence = 0;

  constructor() {
    for (const name of EVENTS) {
      this.hub.on(name, (...args: unknown[]) => this.events$.next([name, ...args] as VoiceHubEvent));
    }
    this.hub.on('VoiceSessionState', (session, migrating) => {
      if (session.sessionId !== this.attached?.sessionId) return;
      this.updateEpoch(session.epoch);
      this.events$.next(['VoiceSessionState', session, migrating]);
    });
  }

  async attach(sessionId: string, epoch: number, identity: string) {
    this.attached = { sessionId, identity };
    this.epoch = epoch;
    this.sequence = 0;
    if (!this.hub.connected()) this.state$.next('connecting');
    if (!(await this.hub.start())) throw new VoiceError('NetworkUnstable', 'no connection to the hub');
    await this.hub.call('Attach', sessionId, identity);
    this.state$.next('connected');
  }

  /** Numbers begin anew with each epoch. */
  updateEpoch(epoch: number) {
    if (epoch <= this.epoch) return;
    this.epoch = epoch;
    this.sequence = 0;
  }

  async disconnect() {
    const { attached } = this;
    // A line that is gone would keep the answer back for long.
    if (attached && this.hub.connected()) {
      void this.hub.call('Detach', attached.sessionId).catch(() => undefined);
    }
    this.attached = null;
    await this.hub.stop();
    // Another call may have begun meanwhile.
    if (!this.attached) this.state$.next('disconnected');
  }

  async reachServer(): Promise<boolean> {
    if (!this.hub.connected()) return false;
    await this.heartbeat({});
    return true;
  }

  heartbeat = (body: { pathId?: string }) => this.send('kvcp.heartbeat', body);
  pathReport = (body: object) => this.send('kvcp.path.report', body);
  migrateAck = (body: { succeeded: boolean; reason?: string }) => this.send('kvcp.migrate.ack', body);
  participantUpdate = (body: { muted: boolean }) => this.send('kvcp.participant.update', body);
  bye = (body: { reason?: string } = {}) => this.send('kvcp.bye', body);

  /** Without a connection the frame is dropped. */
  async send(type: string, body: object) {
    if (!this.attached || !this.hub.connected()) return;
    const frame: ControlFrame = {
      v: FRAME_VERSION,
      t: type,
      sid: this.attached.sessionId,
      ep: this.epoch,
      seq: ++this.sequence,
      ts: Date.now(),
      b: body as Record<string, unknown>,
    };
    const text = JSON.stringify(frame);
    if (new TextEncoder().encode(text).length > FRAME_LIMIT) {
      throw new VoiceError('KvcpProtocolError', `${type} exceeds ${FRAME_LIMIT} bytes`);
    }
    await this.hub.call('Send', text);
  }

  private async comeBack() {
    if (!this.attached) return;
    const { sessionId, identity } = this.attached;
    try {
      await this.hub.call('Attach', sessionId, identity);
      this.state$.next('connected');
    } catch {
      this.state$.next('disconnected');
    }
  }
}
