import { HttpResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { AuthSessionService } from '../session/auth-session-service';
import { CurrentSession } from '../session/current-session';
import { isBelowApiUrl } from './api-url';
import { isUnanswered } from './error-message';
import { NEW_ID, randomId } from './new-id';

/** Whoever does the same after that wants it twice. In ms. */
const REPEAT_WITHIN_MS = 120_000;

interface Try {
  session: AbortSignal;
  key: string;
  at: number;
}
/** By what was asked, without those that were answered. */
const tries = new Map<string, Try>();

/**
 * Gives each POST a key, by which the server knows one that it has served already. It stays the same until there is
 * an answer, when the request is sent again and when the student soon asks for the same anew.
 */
export const repeatInterceptor: HttpInterceptorFn = (request, next) => {
  const { method, body, url, context } = request;
  const isMaking = method === 'POST' && isBelowApiUrl(url) && !(body instanceof FormData);
  if (!isMaking || !inject(AuthSessionService).isAuthenticated()) return next(request);
  const session = inject(CurrentSession).of(context);
  const input = `${url} ${JSON.stringify(body)}`;
  const last = tries.get(input);
  const isSame = last?.session === session && Date.now() - last.at < REPEAT_WITHIN_MS;
  const key = context.get(NEW_ID) ?? (isSame ? last.key : randomId());
  tries.set(input, { session, key, at: Date.now() });
  context.set(NEW_ID, key);
  return next(request.clone({ setHeaders: { 'Idempotency-Key': key } })).pipe(
    tap({
      next: event => event instanceof HttpResponse && tries.delete(input),
      error: (failure: unknown) => isUnanswered(failure) || tries.delete(input),
    }),
  );
};
