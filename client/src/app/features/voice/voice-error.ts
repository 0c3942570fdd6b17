import { HttpErrorResponse } from '@angular/common/http';
import { isObject } from '#app/core/api/envelope';
import {
  type VoiceErrorCode,
  voiceErrorCopy,
  type VoiceErrorCopy,
  voiceServerCodes,
} from './voice-error-copy';

/** A failure of a call as the user is told of it. What led to it stays behind it, as its cause. */
export class VoiceError extends Error {
  override readonly name = 'VoiceError';
  readonly copy: VoiceErrorCopy;

  constructor(
    readonly code: VoiceErrorCode,
    cause?: unknown,
  ) {
    super(code, { cause });
    this.copy = voiceErrorCopy[code];
  }
}

/** By HTTP status. */
const statusCodes: Partial<Record<number, VoiceErrorCode>> = {
  0: 'NetworkUnstable',
  403: 'RoomAccessDenied',
  404: 'RoomNotFound',
  429: 'NetworkUnstable',
};

export function toVoiceError(failure: unknown): VoiceError {
  if (failure instanceof VoiceError) return failure;
  const known = voiceServerCodes[serverCodeOf(failure) ?? ''];
  const status = failure instanceof HttpErrorResponse ? statusCodes[failure.status] : undefined;
  return new VoiceError(known ?? status ?? 'TransportUnavailable', failure);
}

/** The server's own code behind a failure, however deep it lies. */
export function serverCodeOf(failure: unknown): string | null {
  if (failure instanceof VoiceError) return serverCodeOf(failure.cause);
  if (failure instanceof HttpErrorResponse) return serverCodeOf(failure.error);
  if (!isObject(failure)) return null;
  const { errorCode, error, code } = failure as Record<string, unknown>;
  const inner = isObject(error) ? (error as Record<string, unknown>)['code'] : null;
  return [errorCode, inner, code].find(value => typeof value === 'string') ?? null;
}

/** The user has opened the call on another device. */
export const REPLACED = 'Voice.Connection.Replaced';

export const hasServerCode = (failure: unknown, code: string) => serverCodeOf(failure) === code;

/** The code of what went wrong first: a lost network can also keep a key from arriving. */
export function originOf(failure: unknown): string {
  if (!(failure instanceof VoiceError)) return '';
  return originOf(failure.cause) || failure.code;
}
