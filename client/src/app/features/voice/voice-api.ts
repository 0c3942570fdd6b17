/*
 * Sends the requests of a voice call to the server and hands back promises whose request failures
 * have been turned into VoiceError. Joining comes first: it yields the identity under which the
 * server knows this device in that session, and the calls made for a session send it along as a
 * header. The identities are kept in memory by session id and are not removed on leaving.
 */
import { Injectable } from '@angular/core';
import { catchError, firstValueFrom, type Observable, throwError } from 'rxjs';
import { FRAME_VERSION, type VoiceModerationAction } from '#contract/rules/voice';
import type {
  DeviceKeyRequest,
  KeyDistribution,
  KeyRecipient,
  OwnKeyCopy,
  VoiceEndpoints,
  VoiceJoin,
  VoiceSessionInfo,
} from '#contract/voice';
import { serverApi } from '#app/core/api/server-api';
import { toVoiceError } from './voice-error';

const CAPABILITIES = [
  'dual-path',
  'migration',
  'e2ee-sframe',
  'ptt',
  'opus-fec',
  'opus-dtx',
  'path-reporting',
  'diagnostics',
];

/** A call that was dropped, as the server knows it. */
export interface DroppedCall {
  /**
   * Goes out as resumeIdentity together with the session id, so that a new join can refer to the
   * old place.
   */
  identity: string;
  sessionId: string;
}

/** What a call asks the server. Every failure is a VoiceError. */
@Injectable({ providedIn: 'root' })
export class VoiceApi {
  private readonly ask = serverApi<VoiceEndpoints>();
  /** Of this device, by session. */
  private readonly identities = new Map<string, string>();

  async join(roomId: string, preferredScope: string | null, dropped?: DroppedCall): Promise<VoiceJoin> {
    // Both ends of the version range are the same, so a join offers exactly one frame version. The
    // resume fields are left out altogether, not sent as undefined, when no call was dropped.
    const body = {
      capabilities: CAPABILITIES,
      minVersion: FRAME_VERSION,
      maxVersion: FRAME_VERSION,
      preferredScope,
      ...(dropped && { resumeIdentity: dropped.identity, resumeSessionId: dropped.sessionId }),
    };
    const join = await answer(this.ask('POST /voice/rooms/:id/join', { path: { id: roomId }, body }));
    // Has to happen before the join is handed back, since the caller may at once use the session
    // id for calls that need this identity.
    this.identities.set(join.sessionId, join.identity);
    return join;
  }

  /** Frees the place at once. Otherwise it is free when the device has been silent for a while. */
  leave(sessionId: string): Promise<void> {
    return answer(this.ask('POST /voice/sessions/:id/leave', { ...this.in(sessionId), body: {} }));
  }

  end(sessionId: string): Promise<void> {
    return answer(this.ask('POST /voice/sessions/:id/end', { ...this.in(sessionId), body: {} }));
  }

  /**
   * Asks by room, so it works without having joined and sends no identity.
   */
  session(roomId: string): Promise<VoiceSessionInfo | null> {
    return answer(this.ask('GET /voice/rooms/:id/session', { path: { id: roomId } }));
  }

  moderate(
    sessionId: string,
    participantId: string,
    action: VoiceModerationAction,
    durationMinutes?: number,
  ): Promise<void> {
    const body = { participantId, action, ...(durationMinutes !== undefined && { durationMinutes }) };
    return answer(this.ask('POST /voice/sessions/:id/moderate', { ...this.in(sessionId), body }));
  }

  registerDeviceKey(body: DeviceKeyRequest): Promise<void> {
    return answer(this.ask('POST /voice/keys/device', { body }));
  }

  recipientKeys(sessionId: string): Promise<KeyRecipient[]> {
    return answer(this.ask('GET /voice/sessions/:id/keys/recipients', this.in(sessionId)));
  }

  distributeKeys(sessionId: string, body: KeyDistribution): Promise<void> {
    return answer(this.ask('POST /voice/sessions/:id/keys', { ...this.in(sessionId), body }));
  }

  myKeys(sessionId: string, minGeneration: number): Promise<OwnKeyCopy[]> {
    const query = { minGeneration };
    return answer(this.ask('GET /voice/sessions/:id/keys/mine', { ...this.in(sessionId), query }));
  }

  /**
   * Spread into the options of a request, next to its body or query. The identity is found only
   * for a session joined through this same instance.
   */
  private in(sessionId: string) {
    return {
      path: { id: sessionId },
      headers: { 'X-Voice-Identity': this.identities.get(sessionId) ?? '' },
    };
  }
}

/**
 * The failure is converted inside the stream, before firstValueFrom makes a rejection of it. The
 * original stays reachable as the cause, from which serverCodeOf can still read the server's code.
 */
function answer<T>(request: Observable<T>): Promise<T> {
  return firstValueFrom(request.pipe(catchError(failure => throwError(() => toVoiceError(failure)))));
}
