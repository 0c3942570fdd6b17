import { HttpResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';
import { CurrentSession } from '../session/current-session';
import { isBelowApiUrl } from './api-url';
import { isUnanswered } from './error-message';
import { NEW_ID, randomId } from './new-id';

/** Whoever does the same after that wants it twice. In ms. */
const REPEAT_WITHIN_MS = 120_000;

interface Try {
  key: string;
  at: number;
}
/** By what was asked, without those that were answered. They go with their session, as passwords may be among them. */
const tries = new Map<string, Try>();
let triedIn: AbortSignal;

/**
 * Gives each POST a key, by which the server knows one that it has served already. It stays the same until there is
 * an answer, when the request is sent again and when the student soon asks for the same anew.
 */
export const repeatInterceptor: HttpInterceptorFn = (request, next) => {
  const { method, body, url, context } = request;
  const isMaking = method === 'POST' && isBelowApiUrl(url) && !(body instanceof FormData);
  if (!isMaking) return next(request);
  const session = inject(CurrentSession).of(context);
  if (session !== triedIn) tries.clear();
  triedIn = session;
  const input = `${url} ${JSON.stringify(body)}`;
  const last = tries.get(input);
  const isSame = last && Date.now() - last.at < REPEAT_WITHIN_MS;
  const key = context.get(NEW_ID) ?? (isSame ? last.key : randomId());
  tries.set(input, { key, at: Date.now() });
  context.set(NEW_ID, key);
  return next(request.clone({ setHeaders: { 'Idempotency-Key': key } })).pipe(
    tap({
      next: event => event instanceof HttpResponse && tries.delete(input),
      error: (failure: unknown) => isUnanswered(failure) || tries.delete(input),
    }),
  );
};
