/*
 * Runs the media connection of one call at a time: it creates and connects the room, publishes the
 * microphone, plays the others and samples the quality. Events of the room end up in signals or in
 * the callbacks that the owner sets. The field holding the current room ties this together:
 * teardown empties it first, and work that was waiting compares its own room with it to learn
 * whether the call is still the same. For mixed sound, primeAudio has to run before connect, which
 * reads the audio context when it creates the room.
 */
import { inject, Injectable, InjectionToken, signal } from '@angular/core';
import type { LocalTrack, Room, RoomOptions } from 'livekit-client';
import type { VoiceAudio, VoiceGrant, VoiceIceServer } from '#contract/voice';
import { environment } from '#app/core/environment';
import { VoiceKeyService } from '../keys/voice-key-service';
import type { PathSample } from '../path/quality';
import type { PathKind } from '../path/voice-path-monitor';
import { VoiceError } from '../voice-error';
import type { VoiceErrorCode } from '../voice-error-copy';
import { RemoteAudio } from './remote-audio';
import { readTransport, type Sent } from './transport-stats';

export interface Speaker {
  identity: string;
  audioLevel: number;
}

/** The media client behind it is loaded only for a call. */
export const VOICE_ROOM_FACTORY = new InjectionToken<(options: RoomOptions) => Promise<Room>>(
  'VOICE_ROOM_FACTORY',
  {
    providedIn: 'root',
    factory: () => async options => {
      const { Room } = await import('livekit-client');
      return new Room(options);
    },
  },
);

/** Of the media client's reasons for an end. */
const DUPLICATE_IDENTITY = 2;
/** By the browser's name of what went wrong. */
const microphoneFailures: Partial<Record<string, VoiceErrorCode>> = {
  NotAllowedError: 'PermissionDenied',
  SecurityError: 'PermissionDenied',
  PermissionDeniedError: 'PermissionDenied',
  NotFoundError: 'MicrophoneMissing',
  NotReadableError: 'MicrophoneMissing',
};
const NOTHING_SENT: Sent = { bytes: 0, at: 0 };
type Source = Parameters<Room['localParticipant']['getTrackPublication']>[0];
/**
 * A cast string, because importing the enum as a value would load the media client along with this
 * code.
 */
const MICROPHONE = 'microphone' as Source;

/** Carries the sound of a call both ways. */
@Injectable({ providedIn: 'root' })
export class VoiceMediaEngine {
  private readonly createRoom = inject(VOICE_ROOM_FACTORY);
  private readonly keys = inject(VoiceKeyService);
  private readonly _speakers = signal<Speaker[]>([]);
  readonly speakers = this._speakers.asReadonly();
  private readonly _audioPlaybackBlocked = signal(false);
  /** The browser wants a tap before it plays anything. */
  readonly audioPlaybackBlocked = this._audioPlaybackBlocked.asReadonly();
  private readonly _pathKind = signal<PathKind>('direct');
  readonly pathKind = this._pathKind.asReadonly();

  /** Either another connection took its place, or it is lost. */
  onDisconnected?: (isReplaced: boolean) => void;
  onReconnecting?: () => void;
  onReconnected?: () => void;
  onEncryptionError?: (failure: Error) => void;

  private room?: Room;
  private microphone?: LocalTrack;
  /** Made inside a tap, and kept for later calls. */
  private mix?: AudioContext;
  /**
   * Asks for the context each time, since it may be made after this object.
   */
  private readonly remote = new RemoteAudio(() => !!this.mix);
  private sent = NOTHING_SENT;

  async primeAudio() {
    if (typeof AudioContext === 'undefined') return;
    try {
      // A closed context cannot be resumed, so it is replaced; a suspended one is used again.
      if (!this.mix || this.mix.state === 'closed') this.mix = new AudioContext();
      await this.mix.resume();
    } catch {
      this._audioPlaybackBlocked.set(true);
    }
  }

  async connect(
    { url, token }: VoiceGrant,
    iceServers: VoiceIceServer[],
    audio: VoiceAudio,
    encrypted: boolean,
  ) {
    // Null both for a call without encryption and where there is no worker. The check below stops
    // the second case, so that an encrypted call never goes on unencrypted.
    const encryption = encrypted ? await this.keys.roomOptions() : null;
    if (encrypted && !encryption) {
      throw new VoiceError('E2eeInitializationFailed', 'no worker in this environment');
    }
    const room = await this.createRoom({
      webAudioMix: this.mix ? { audioContext: this.mix } : false,
      adaptiveStream: false,
      dynacast: false,
      stopLocalTrackOnUnpublish: true,
      audioCaptureDefaults: {
        echoCancellation: true,
        noiseSuppression: true,
        autoGainControl: true,
        channelCount: 1,
      },
      publishDefaults: {
        audioPreset: { maxBitrate: audio.maxAverageBitrate },
        dtx: audio.useDtx,
        red: false,
        forceStereo: audio.stereo,
      },
      ...(encryption && { encryption }),
    });
    // Set before connecting, so that a teardown during the connecting finds this room and can
    // close it.
    this.room = room;
    this.listen(room);
    try {
      // Comes before connecting, so that encryption is on by the time anything is published.
      if (encrypted) await room.setE2EEEnabled(true);
    } catch (failure) {
      await this.teardown();
      throw new VoiceError('E2eeInitializationFailed', failure);
    }
    try {
      // A relative address is resolved against that of the API, while a complete one stays as it
      // is. The slash at the end goes: "/media/" ends as "/media".
      const address = new URL(url, environment.apiUrl).href.replace(/\/$/, '');
      await room.connect(address, token, {
        autoSubscribe: true,
        rtcConfig: { iceServers: iceServers.map(toIceServer) },
      });
    } catch (failure) {
      // A teardown from outside may have caused this failure, and a new call may have begun since.
      // That one must not be closed.
      if (room === this.room) await this.teardown();
      throw new VoiceError('TransportUnavailable', failure);
    }
  }

  /** Captures the microphone. One that opens after the call has ended is closed at once. */
  async publishMicrophone() {
    const { room } = this;
    if (!room) throw new VoiceError('TransportUnavailable', 'no room');
    try {
      const [track] = await room.localParticipant.createTracks({ audio: true });
      // The browser's question can stay open for long. If the call ended meanwhile, the track
      // belongs to nobody and has to be stopped here, or the microphone would stay on.
      if (!track || room !== this.room) {
        track?.stop();
        throw new Error('The call has ended.');
      }
      // Kept before publishing, so that a failure or a teardown in between can stop it.
      this.microphone = track;
      await room.localParticipant.publishTrack(track);
    } catch (failure) {
      // After a change of room the field may hold the microphone of a newer call, which is left
      // alone.
      if (room === this.room) this.closeMicrophone();
      const { name } = failure as Error;
      // The browser's name for the failure picks the code, so NotFoundError becomes
      // MicrophoneMissing. Names that are not listed, such as that of the plain Error above, give
      // TransportUnavailable.
      throw new VoiceError(microphoneFailures[name] ?? 'TransportUnavailable', failure);
    }
  }

  /**
   * Does nothing without a room.
   */
  async setTrackEnabled(on: boolean) {
    const me = this.room?.localParticipant;
    if (!me) return;
    // A moderator's mute takes the microphone out of the call.
    if (on && !me.getTrackPublication(MICROPHONE)) await this.publishMicrophone();
    else await me.setMicrophoneEnabled(on);
  }

  async setPlaybackEnabled(on: boolean) {
    // Applies at once to the tracks there are and is kept for those that come later, also without
    // a room.
    this.remote.setOn(on);
    if (on) await this.resumeAudio();
  }

  async resumeAudio() {
    const { room } = this;
    if (!room) return;
    try {
      await room.startAudio();
      // Starting can succeed without sound being allowed, so the room is asked once more.
      this._audioPlaybackBlocked.set(!room.canPlaybackAudio);
    } catch {
      this._audioPlaybackBlocked.set(true);
    }
  }

  /** The browser knows a few seconds after the last packet that nothing comes through any more. */
  isConnected(): boolean {
    // Without a room both are undefined, and the answer is false.
    const { publisher, subscriber } = this.room?.engine.pcManager ?? {};
    // Some servers have a connection for each direction, and who only listens needs just one of them.
    return [publisher, subscriber].some(one => one?.getConnectionState() === 'connected');
  }

  async sampleTransport(): Promise<PathSample | undefined> {
    // Gives no sample while no microphone is published, for instance for somebody who only
    // listens.
    const track = this.room?.localParticipant.getTrackPublication(MICROPHONE)?.track;
    const report = await track?.getRTCStatsReport();
    if (!report) return undefined;
    const { sample, sent, pathKind } = readTransport(report, this.sent, Date.now());
    // The next sample works out its bitrate from this reading.
    this.sent = sent;
    // The last known path stays while no connected pair is found in the report.
    if (pathKind) this._pathKind.set(pathKind);
    return sample;
  }

  /**
   * Can be called at any time, also twice or without a room. The audio context stays open for the
   * next call.
   */
  async teardown() {
    const { room } = this;
    // Done before anything is awaited: a connect or publishMicrophone still under way sees by this
    // that its call is over.
    delete this.room;
    this.closeMicrophone();
    this.remote.clear();
    this._speakers.set([]);
    this._audioPlaybackBlocked.set(false);
    this.sent = NOTHING_SENT;
    // Otherwise the disconnect below would reach onDisconnected and look like a lost call.
    room?.removeAllListeners();
    await room?.disconnect(true);
  }

  private closeMicrophone() {
    this.microphone?.stop();
    delete this.microphone;
  }

  private listen(room: Room) {
    room
      .on('activeSpeakersChanged', speakers =>
        this._speakers.set(speakers.map(({ identity, audioLevel }) => ({ identity, audioLevel }))),
      )
      .on('reconnecting', () => this.onReconnecting?.())
      .on('reconnected', () => this.onReconnected?.())
      .on('disconnected', reason => this.onDisconnected?.(Number(reason) === DUPLICATE_IDENTITY))
      .on('trackSubscribed', track => this.remote.add(track))
      .on('trackUnsubscribed', track => this.remote.remove(track))
      .on('audioPlaybackChanged', () => this._audioPlaybackBlocked.set(!room.canPlaybackAudio))
      .on('encryptionError', failure => this.onEncryptionError?.(failure));
  }
}

function toIceServer({ urls, username, credential }: VoiceIceServer): RTCIceServer {
  // Leaves out an empty name or credential instead of passing it on, as servers for STUN need
  // neither.
  return { urls, ...(username && { username }), ...(credential && { credential }) };
}
