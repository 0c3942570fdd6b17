import { inject, Injectable } from '@angular/core';
import {
  catchError,
  firstValueFrom,
  type Observable,
  retry,
  Subject,
  takeUntil,
  throwError,
  timer,
} from 'rxjs';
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
import { isNetworkError } from '#app/core/api/error-message';
import { serverApi } from '#app/core/api/server-api';
import { environment } from '#app/core/environment';
import { AuthSessionService } from '#app/core/session/auth-session-service';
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

const LEAVE_PAUSE = 3_000;
const LEAVE_TRIES = 15;

/** A call that was dropped, as the server knows it. */
export interface DroppedCall {
  identity: string;
  sessionId: string;
}

/** What a call asks the server. Every failure is a VoiceError. */
@Injectable({ providedIn: 'root' })
export class VoiceApi {
  private readonly ask = serverApi<VoiceEndpoints>();
  private readonly auth = inject(AuthSessionService);
  private readonly joinCancelled = new Subject<void>();
  /** Of this device, by session. */
  private readonly identities = new Map<string, string>();

  async join(roomId: string, preferredScope: string | null, dropped?: DroppedCall): Promise<VoiceJoin> {
    const body = {
      capabilities: CAPABILITIES,
      minVersion: FRAME_VERSION,
      maxVersion: FRAME_VERSION,
      preferredScope,
      ...(dropped && { resumeIdentity: dropped.identity, resumeSessionId: dropped.sessionId }),
    };
    const request = this.ask('POST /voice/rooms/:id/join', { path: { id: roomId }, body });
    const join = await answer(request.pipe(takeUntil(this.joinCancelled)));
    this.identities.set(join.sessionId, join.identity);
    return join;
  }

  /** A join that is under way fails, and the server takes the place back that it was about to give. */
  cancelJoin() {
    this.joinCancelled.next();
  }

  /** Told again while the line is down, until the server has noticed the silence by itself. */
  leave(sessionId: string): Promise<void> {
    const request = this.ask('POST /voice/sessions/:id/leave', { ...this.in(sessionId), body: {} });
    const delay = (failure: unknown) =>
      isNetworkError(failure) ? timer(LEAVE_PAUSE) : throwError(() => failure);
    return answer(request.pipe(retry({ count: LEAVE_TRIES, delay })));
  }

  /** For a page or a session that ends at this moment: the request outlives both. */
  leaveAtOnce(sessionId: string) {
    const { headers } = this.in(sessionId);
    void fetch(`${environment.apiUrl}/voice/sessions/${sessionId}/leave`, {
      method: 'POST',
      keepalive: true,
      headers: {
        ...headers,
        Authorization: `Bearer ${this.auth.getAccessToken()}`,
        'Content-Type': 'application/json',
      },
      body: '{}',
    }).catch(() => undefined);
  }

  end(sessionId: string): Promise<void> {
    return answer(this.ask('POST /voice/sessions/:id/end', { ...this.in(sessionId), body: {} }));
  }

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

  private in(sessionId: string) {
    return {
      path: { id: sessionId },
      headers: { 'X-Voice-Identity': this.identities.get(sessionId) ?? '' },
    };
  }
}

function answer<T>(request: Observable<T>): Promise<T> {
  return firstValueFrom(request.pipe(catchError(failure => throwError(() => toVoiceError(failure)))));
}
