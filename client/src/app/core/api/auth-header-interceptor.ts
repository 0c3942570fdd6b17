import { HttpErrorResponse, type HttpInterceptorFn, type HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { from, switchMap, throwError } from 'rxjs';
import { AuthSessionService } from '../session/auth-session-service';
import { CurrentSession } from '../session/current-session';
import { isApiUrl } from './api-url';

/** Sent at once, whatever is going on with the session. The guards ask for the configuration at every start. */
const NO_WAIT = [
  '/identity/login',
  '/identity/register',
  '/identity/refresh',
  '/identity/logout',
  '/identity/otp/',
  '/app/config',
];

/**
 * Sends the access token along, and sees to it that it is a fresh one. What waits for that when the session ends, or
 * is tried again later, fails as if the server had refused it.
 */
export const authHeaderInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isApiUrl(request.url)) return next(request);
  const session = inject(AuthSessionService);
  const asked = inject(CurrentSession).of(request.context);
  const send = () => {
    if (asked.aborted) return throwError(() => new HttpErrorResponse({ status: 401, url: request.url }));
    const token = session.getAccessToken();
    return next(token && !request.headers.has('Authorization') ? withToken(request, token) : request);
  };
  if (!session.needsRefresh() || NO_WAIT.some(path => request.url.includes(path))) return send();
  return from(session.ensureFreshToken()).pipe(switchMap(send));
};

export function withToken<T>(request: HttpRequest<T>, token: string): HttpRequest<T> {
  return request.clone({ setHeaders: { Authorization: `Bearer ${token}` } });
}
