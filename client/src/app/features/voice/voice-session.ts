/*
 * Joins a voice call, keeps it going over connection losses and takes it down again, while signals
 * show its state to the app. A join asks for the microphone, gets a place from the server, opens
 * signaling and media, and then turns live. Events from the hub, the engine and the window lead to
 * recovery, ejection or a mute. Two fields hold this together: run is replaced whenever a call
 * ends, so work begun earlier stops at its next step, and attempt chains joins and recoveries so
 * that they don't overlap. Code that ends a call therefore runs stopAll before cleanUp.
 */
import { computed, DestroyRef, effect, inject, Injectable, signal } from '@angular/core';
import { VoiceModerationAction } from '#contract/rules/voice';
import type { VoiceJoin } from '#contract/voice';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { whenPageVisible } from '#app/core/when-page-visible';
import { CallAudio } from './call/call-audio';
import { CallConnection, type CallStep } from './call/call-connection';
import { CallEvents } from './call/call-events';
import { CallKeyRenewal } from './call/call-key-renewal';
import { CallParticipants } from './call/call-participants';
import { CallRecovery, type RecoveryTarget } from './call/call-recovery';
import { MicPermissionService } from './device/mic-permission-service';
import { VoiceNetworkMonitor } from './device/voice-network-monitor';
import { IS_NATIVE_VOICE } from './device/voice-plugin';
import { ejectionMessage } from './ejection-message';
import { VoiceKeyService } from './keys/voice-key-service';
import { VoiceMediaEngine } from './media/voice-media-engine';
import { VoicePathMonitor } from './path/voice-path-monitor';
import { VoiceApi } from './voice-api';
import { VoiceCallState } from './voice-call-state';
import { hasServerCode, originOf, REPLACED, serverCodeOf, toVoiceError, VoiceError } from './voice-error';
import { findActiveSpeaker, listRoster } from './voice-roster';
import { VoiceSignaling } from './voice-signaling';

/**
 * 'live' lasts through a recovery too, so it doesn't prove that there is a connection at the
 * moment.
 */
export type VoicePhase = 'idle' | 'permission' | 'joining' | 'live' | 'error' | 'ejected' | 'left';

/** After these there is nothing to come back to. */
const FINAL_CODES = [
  'Voice.Banned',
  'Voice.Room.Restricted',
  'Voice.Room.NotAccessible',
  'Voice.Room.Left',
  'VoiceSession.Ended',
  'VoiceSession.NotFound',
  'Voice.Disabled',
];

/** A join or a recovery that is no longer wanted. */
class Cancelled extends Error {}

/** The user's one call: joins it, keeps it alive while they move about the app, and leaves it. */
@Injectable({ providedIn: 'root' })
export class VoiceSession {
  private readonly api = inject(VoiceApi);
  private readonly connection = inject(CallConnection);
  private readonly signaling = inject(VoiceSignaling);
  private readonly path = inject(VoicePathMonitor);
  private readonly keys = inject(VoiceKeyService);
  private readonly engine = inject(VoiceMediaEngine);
  private readonly isNative = inject(IS_NATIVE_VOICE);
  private readonly permission = inject(MicPermissionService);
  private readonly network = inject(VoiceNetworkMonitor);
  private readonly call = inject(VoiceCallState);
  private readonly user = inject(AuthSessionService).user;

  private readonly _phase = signal<VoicePhase>('idle');
  readonly phase = this._phase.asReadonly();
  /** There is a call, or will soon be. */
  readonly isUnderWay = computed(() => this.phase() === 'joining' || this.phase() === 'live');
  /**
   * May also be set while the call stays live, for example after a failed moderation.
   */
  private readonly _error = signal<VoiceError | null>(null);
  readonly error = this._error.asReadonly();
  /**
   * Keeps the last join during a recovery, and becomes null when the call is cleaned up for good.
   */
  private readonly _join = signal<VoiceJoin | null>(null);
  /** A signal, although its name ends like that of an observable. `permissions$` too. */
  readonly join$ = this._join.asReadonly();
  /**
   * These are functions because permissions$, run and recovery are initialised further down; read
   * here directly, they would still be undefined.
   */
  private readonly audio = new CallAudio({
    canSpeak: () => this.permissions$().canSpeak,
    run: () => this.run,
    dropped: () => this.recovery.target,
  });
  readonly muted = this.audio.muted.asReadonly();
  readonly speakerphone = this.audio.speakerphone.asReadonly();
  readonly pttEnabled = this.audio.pttEnabled.asReadonly();
  readonly pttHeld = this.audio.pttHeld.asReadonly();
  readonly foregroundService = this.connection.foregroundService;
  private readonly _ejectionReason = signal<string | null>(null);
  readonly ejectionReason = this._ejectionReason.asReadonly();
  readonly canUseSpeakerphone = signal(true).asReadonly();
  readonly audioPlaybackBlocked = this.engine.audioPlaybackBlocked;

  /**
   * Has to come after join$, which it takes as an argument while the fields are being initialised.
   */
  private readonly participants = new CallParticipants(this.join$);
  readonly permissions$ = this.participants.permissions;
  /**
   * The user's own mute state comes from the local signal, so it shows without waiting for the
   * server.
   */
  readonly roster = computed(() =>
    listRoster(this.participants.all(), this.engine.speakers(), {
      userId: this.user()?.id,
      muted: this.muted(),
    }),
  );
  readonly activeSpeaker = computed(() => findActiveSpeaker(this.roster()));
  /** Of the call that is live or being joined. */
  private readonly currentRoom = signal<string | null>(null);
  readonly roomId = this.currentRoom.asReadonly();

  /** Changes with whatever ends a call. A join or recovery that began before that stops at its next step. */
  private run = {};
  /** The join or recovery at work; the next one waits for its end. */
  private attempt: Promise<unknown> = Promise.resolve();
  /**
   * The run is taken when the try is queued, not when it starts. If the user leaves while it waits
   * its turn, it is cancelled at its first step.
   */
  private readonly recovery = new CallRecovery(target => {
    const { run } = this;
    return this.queue(() => this.rejoin(run, target));
  });
  /**
   * Keys are renewed for the joined session alone, and no longer once another device or tab has
   * taken the call over.
   */
  private readonly keyRenewal = new CallKeyRenewal(this.keys, {
    isIn: sessionId => this.join$()?.sessionId === sessionId && this.ejectionReason() !== 'transferred',
    isLive: () => this.phase() === 'live',
    replaced: () => void this.eject('transferred'),
  });
  private readonly events = new CallEvents({
    join: this.join$,
    participants: this.participants,
    keyRenewal: this.keyRenewal,
    muted: this.muted,
    // No caller awaits this, so a failure goes to the error signal instead of becoming an
    // unhandled rejection.
    mute: () => void this.setMuted(true).catch((failure: unknown) => this.surface(failure)),
    recover: () => this.beginRecovery(),
    eject: reason => void this.eject(reason),
  });

  constructor() {
    this.call.attach({ leave: reason => this.leave(reason), toggleMute: () => this.toggleMute() });
    // Mirrors the roster into the shared call state. Outside 'live' it returns after reading the
    // phase, so roster changes don't run it again until the call is live.
    effect(() => {
      if (this.phase() !== 'live') return;
      const roster = this.roster();
      this.call.participants.set(roster.length);
      this.call.canSpeak.set(this.permissions$().canSpeak);
      this.call.speaking.set(roster.some(({ isSelf, isActiveSpeaker }) => isSelf && isActiveSpeaker));
    });
    this.signaling.events$.subscribe(event => this.events.take(event));
    this.signaling.state$.subscribe(state => {
      // A try closes the old connection itself; a 'disconnected' from that is not a new loss.
      if (state === 'disconnected' && !this.recovery.isTrying) this.beginRecovery();
    });
    this.engine.onDisconnected = isReplaced => this.onMediaLost(isReplaced);
    this.engine.onReconnecting = () => this.path.transportLost();
    this.engine.onReconnected = () => this.path.transportRestored();
    this.engine.onEncryptionError = failure => void this.onEncryptionFailure(failure);

    // May fire several times in a row, for instance when the page is shown and the network returns
    // together; comeBack has to bear that.
    const comeBack = () => void this.comeBack();
    window.addEventListener('online', comeBack);
    window.addEventListener('pageshow', comeBack);
    whenPageVisible(inject(DestroyRef), comeBack);
    window.addEventListener('pagehide', () => void this.signaling.bye().catch(() => undefined));
  }

  /** Before a join. A call that is under way goes on. */
  async prepare() {
    // The phase is checked again after the awaits because a join may have begun meanwhile. Setting
    // 'permission' over 'joining' would make runJoin give up at its opening check.
    if (!this.isUnderWay()) await this.network.start();
    await this.permission.check();
    if (!this.isUnderWay()) this._phase.set('permission');
  }

  async joinRoom(roomId: string, listenOnly = false) {
    const isHere = this.currentRoom() === roomId;
    if (this.phase() === 'joining' && isHere) return;
    // Comes before the first await, while the user's tap still counts: browsers may refuse to
    // start sound outside a gesture.
    void this.engine.primeAudio();
    if (this.isUnderWay()) {
      if (isHere) return;
      await this.leave('switching-room');
    }
    // The run, the room and the phase are set before queueing, since runJoin compares the room and
    // the phase when its turn comes.
    this.run = {};
    this.currentRoom.set(roomId);
    this.call.describe(roomId);
    this._error.set(null);
    this._ejectionReason.set(null);
    this._phase.set('joining');
    await this.queue(() => this.runJoin(roomId, listenOnly));
  }

  /** The microphone closes at once; the server hears of it meanwhile. */
  async leave(reason = 'user') {
    // Read before cleanUp sets it to null. The server calls below aren't awaited, so an
    // unreachable server can't hold up leaving.
    const join = this.join$();
    this.stopAll();
    if (join) {
      void this.signaling.bye({ reason }).catch(() => undefined);
      void this.api.leave(join.sessionId).catch(() => undefined);
    }
    // Someone who was ejected keeps that phase, and with it the reason on screen.
    if (this.phase() !== 'ejected') this._phase.set('left');
    this.call.clear();
    await this.cleanUp();
  }

  async endForEveryone() {
    // Only asks the server; nothing local is taken down here.
    const join = this.join$();
    if (!join || !this.permissions$().canModerate) return;
    await this.api.end(join.sessionId).catch((failure: unknown) => this.surface(failure));
  }

  setMuted(muted: boolean): Promise<void> {
    return this.audio.setMuted(muted);
  }

  toggleMute(): Promise<void> {
    return this.audio.toggleMute();
  }

  setPttMode(on: boolean) {
    void this.audio.setPttMode(on).catch((failure: unknown) => this.surface(failure));
  }

  setPttHeld(held: boolean): Promise<void> {
    return this.audio.setPttHeld(held);
  }

  setSpeakerphone(on: boolean): Promise<void> {
    return this.audio.setSpeakerphone(on);
  }

  /**
   * Fetches the session after the action, so the roster shows what the server made of it. A
   * failure is both shown and thrown again, so callers that go on regardless must catch it.
   */
  async moderate(participantId: string, action: VoiceModerationAction, durationMinutes?: number) {
    const join = this.join$();
    const roomId = this.currentRoom();
    if (!join || !roomId || !this.permissions$().canModerate) return;
    try {
      await this.api.moderate(join.sessionId, participantId, action, durationMinutes);
      const session = await this.api.session(roomId);
      // The user may have left or changed rooms during the two requests; the participants would
      // then belong to another call.
      if (session?.sessionId !== join.sessionId || this.join$()?.sessionId !== join.sessionId) return;
      this.signaling.updateEpoch(session.epoch);
      this.events.takeParticipants(session.participants);
    } catch (failure) {
      this.surface(failure);
      throw failure;
    }
  }

  /** Whoever may not be muted by this user does not keep the others from it. */
  async muteEveryone() {
    // Works on the roster as it stands now, one request after the other. People who are already
    // force-muted are left out.
    const others = this.roster().filter(({ isSelf, isForceMuted }) => !isSelf && !isForceMuted);
    for (const { participantId } of others) {
      await this.moderate(participantId, VoiceModerationAction.Mute).catch(() => undefined);
    }
  }

  resumeAudio(): Promise<void> {
    return this.engine.resumeAudio();
  }

  clearError() {
    this._error.set(null);
  }

  errorCode(): string | null {
    return this.error()?.code ?? null;
  }

  private async runJoin(roomId: string, listenOnly: boolean) {
    const { run } = this;
    // The user may have left or chosen another room while this waited in the queue.
    if (this.phase() !== 'joining' || this.currentRoom() !== roomId) return;
    try {
      // Listeners aren't asked for the microphone, so a refused permission doesn't keep them out.
      if (!listenOnly) {
        const permission = await this.step(run, this.permission.request());
        if (permission === 'blocked' || permission === 'denied') throw new VoiceError('PermissionDenied');
      }
      await this.step(run, this.keys.registerDevice());
      const join = await this.enter(run, roomId);
      this.call.describe(roomId, join.room.title);
      // The room has to want it and the protocol has to offer it: pttEnabled true without 'ptt'
      // among the capabilities gives false.
      this.audio.pttEnabled.set(join.room.pttEnabled && join.protocol.capabilities.includes('ptt'));
      await this.connect(run, join, roomId, { speakerphone: this.speakerphone(), isRecovery: false });

      // With push-to-talk the call starts closed, because holding the button is what opens the
      // microphone.
      const muted = listenOnly || this.pttEnabled() || !this.permissions$().canSpeak;
      await this.step(run, this.engine.setPlaybackEnabled(true));
      if (!this.isNative) this.audio.speakerphone.set(true);
      await this.step(run, this.setMuted(muted));
      this.connection.startSampling();
      // Comes after the last step: beginRecovery ignores losses before 'live', so until here a
      // failure ends the join instead of starting a recovery.
      this._phase.set('live');
      this.call.live.set(true);
      this.call.muted.set(this.muted());
    } catch (failure) {
      const join = this.join$();
      // Whoever replaced the run has already set the phase, so this must not report an error over
      // it.
      if (run !== this.run) return this.cleanUp(); // what the last step still brought about
      if (hasServerCode(failure, REPLACED)) return this.eject('transferred');
      // The place was already taken on the server when a later step failed, so it is given back.
      if (join) void this.api.leave(join.sessionId).catch(() => undefined);
      this.stopAll();
      this.fail(failure);
      await this.cleanUp();
    }
  }

  /** One join or recovery after the other. */
  private queue(attempt: () => Promise<unknown>): Promise<unknown> {
    // An attempt must not reject, as a rejected promise would skip those chained after it. runJoin
    // and rejoin catch the failures of their steps for this reason.
    return (this.attempt = this.attempt.then(attempt));
  }

  /** Gives the result of a step unless the call has come to an end meanwhile. */
  private async step<T>(run: object, work: Promise<T>): Promise<T> {
    // The work is already running when it is passed in. A cancel doesn't interrupt it; it only
    // keeps the caller from going on.
    const result = await work;
    if (run !== this.run) throw new Cancelled();
    return result;
  }

  /** Gets a place in the call, and gives it back if it is no longer wanted. */
  private async enter(run: object, roomId: string, dropped?: RecoveryTarget): Promise<VoiceJoin> {
    const join = await this.api.join(roomId, this.network.preferredScope, dropped);
    // Checked by hand rather than through step, because the place that was just granted must be
    // given back first.
    if (run !== this.run) {
      void this.api.leave(join.sessionId).catch(() => undefined);
      throw new Cancelled();
    }
    // If a later step of this try fails, the next try names the newest session as the dropped one.
    if (dropped) dropped.sessionId = join.sessionId;
    this._join.set(join);
    return join;
  }

  private async connect(
    run: object,
    join: VoiceJoin,
    roomId: string,
    audio: { speakerphone: boolean; isRecovery: boolean },
  ) {
    // Makes the next roster count the others as without a key, so a new one is made even if the
    // same people are there.
    this.participants.keysWereReset();
    // Binds the run, so opening the connection can stop between its own steps when the call ends.
    const step: CallStep = work => this.step(run, work);
    await this.connection.open(join, roomId, audio, step);
  }

  /** Whoever was silent for too long is put out like somebody a moderator removed: only coming back tells. */
  private onMediaLost(isReplaced: boolean) {
    if (isReplaced) void this.eject('transferred');
    else if (!this.recovery.isTrying) this.beginRecovery();
  }

  /** Somebody may use a key that is still on its way here: their sound returns with it. */
  private async onEncryptionFailure(failure: Error) {
    // A message such as 'MissingKey: missing key at index 2' leaves the call untouched; other
    // failures end it.
    if (/MissingKey|InvalidKey/.test(failure.message)) return;
    if (!this.join$() || this.ejectionReason() === 'transferred') return;
    // Has to come before fail: leave sets 'left', and 'error' must be the phase that stays.
    await this.leave('encryption-failed');
    this.fail(new VoiceError('E2eeInitializationFailed', failure));
  }

  private async eject(reason: string) {
    // Once the call has moved elsewhere, that reason stands; a 'kicked' that follows changes
    // nothing.
    if (this.ejectionReason() === 'transferred') return;
    this._ejectionReason.set(reason);
    this.stopAll();
    this._phase.set('ejected');
    this.call.clear(ejectionMessage(reason));
    await this.cleanUp();
    this.path.ended();
  }

  /** Nothing that is at work for the call goes on after this. */
  private stopAll() {
    // Sets no phase and closes nothing; callers do both afterwards. The recovery ends here too, so
    // no waiting retry is left.
    this.run = {};
    this.currentRoom.set(null);
    this.recovery.end();
  }

  /** The network has changed, or the page has rested: the call may be broken, and nobody knows yet. */
  private async comeBack() {
    // A recovery already waits for its next try, so the wait is cut short instead of starting
    // another.
    if (this.recovery.target) return this.recovery.retryNow();
    const { run } = this;
    // Asking whether the connection is alive takes time, so the run is compared afterwards: the
    // call may have ended or been replaced meanwhile.
    if (this.phase() !== 'live' || (await this.connection.isAlive()) || run !== this.run) return;
    this.beginRecovery();
    // A recovery begins with a wait, which is skipped here because the loss is already certain.
    this.recovery.retryNow();
  }

  private beginRecovery() {
    const [roomId, join] = [this.currentRoom(), this.join$()];
    // A second loss during a recovery keeps the first target, and with it the mute choice made
    // since. After leaving, the phase is no longer 'live', so closing the connection starts
    // nothing.
    if (this.phase() !== 'live' || !roomId || !join || this.recovery.target) return;
    const ptt = this.pttEnabled();
    this.path.transportLost();
    // A snapshot of how the call was, since cleaning up and joining again change the signals. A
    // push-to-talk call comes back closed even if the button was held at the loss.
    this.recovery.begin({
      roomId,
      sessionId: join.sessionId,
      identity: join.identity,
      muted: this.muted() || ptt,
      speakerphone: this.speakerphone(),
      ptt,
    });
  }

  private async rejoin(run: object, target: RecoveryTarget) {
    try {
      // Closes the old connection before a new one is opened, but keeps the join and the
      // participants for the screen.
      await this.step(run, this.cleanUp(true));
      await this.step(run, this.network.start());
      const join = await this.enter(run, target.roomId, target);
      await this.connect(run, join, target.roomId, {
        speakerphone: target.speakerphone,
        isRecovery: true,
      });
      // Native playback is always switched on here; elsewhere it follows the speakerphone choice
      // from before the loss.
      await this.step(run, this.engine.setPlaybackEnabled(this.isNative || target.speakerphone));
      // Taken from the target and not from the new join answer, so a mode that the user changed
      // survives.
      this.audio.pttEnabled.set(target.ptt);
      // The right to speak may have been withdrawn during the loss, so it is read anew from the
      // current permissions.
      await this.step(run, this.setMuted(target.muted || !this.permissions$().canSpeak));
      this.audio.speakerphone.set(target.speakerphone);
      this._error.set(null);
      this.connection.startSampling();
      this.path.transportRestored();
      // Comes last: until then the target stays, and a failure above can lead to another try.
      this.recovery.end();
    } catch (failure) {
      await this.failRecovery(run, failure);
    }
  }

  private async failRecovery(run: object, failure: unknown) {
    const code = serverCodeOf(failure) ?? '';
    // The call was ended or replaced meanwhile, so this cleans up in full without showing an
    // error.
    if (run !== this.run) return this.cleanUp();
    if (code === REPLACED) return this.eject('transferred');
    if (FINAL_CODES.includes(code)) return this.eject(code);
    // These two have their cause on this device, so they end the call with an error instead of a
    // further try.
    if (['PermissionDenied', 'E2eeInitializationFailed'].includes(originOf(failure))) {
      this.stopAll();
      this.call.clear();
      this.fail(failure);
      return this.cleanUp();
    }
    // Anything else counts as passing. This returns without throwing and keeps the target, so
    // recovery can try again after its wait.
    await this.cleanUp(true);
    if (run === this.run) this.path.transportLost();
  }

  /** A call that is about to be joined again keeps what stands on screen. */
  private async cleanUp(isRecovery = false) {
    // Stopped first, so no key is renewed for a connection that is being closed.
    this.keyRenewal.stop();
    if (!isRecovery) {
      this._join.set(null);
      this.participants.set([]);
      // The state is set to closed before the connection is, so the app doesn't show an open
      // microphone meanwhile.
      this.audio.muted.set(true);
    }
    this.audio.pttHeld.set(false);
    await this.connection.close();
  }

  private fail(failure: unknown) {
    const error = toVoiceError(failure);
    // Remembers the refusal in the permission service as well, beside the error shown for this
    // call.
    if (error.code === 'PermissionDenied') this.permission.markRefused();
    this._error.set(error);
    this._phase.set('error');
  }

  private surface(failure: unknown) {
    // Being replaced ends the call; other failures are shown while the phase stays as it is.
    if (hasServerCode(failure, REPLACED)) void this.eject('transferred');
    else this._error.set(toVoiceError(failure));
  }
}
