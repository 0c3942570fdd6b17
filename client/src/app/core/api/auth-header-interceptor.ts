import type { HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { from, switchMap } from 'rxjs';
import { AuthSessionService } from '../session/auth-session-service';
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

/** Sends the access token along, and sees to it that it is a fresh one. */
export const authHeaderInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isApiUrl(request.url)) return next(request);
  const session = inject(AuthSessionService);
  const asker = session.user()?.id;
  const send = () => {
    // Somebody else may have signed in meanwhile, in whose name this was not asked.
    const token = session.user()?.id === asker ? session.getAccessToken() : null;
    return next(token && !request.headers.has('Authorization') ? withToken(request, token) : request);
  };
  if (!session.isAuthenticated() || NO_WAIT.some(path => request.url.includes(path))) return send();
  return from(session.ensureFreshToken()).pipe(switchMap(send));
};

export function withToken<T>(request: HttpRequest<T>, token: string): HttpRequest<T> {
  return request.clone({ setHeaders: { Authorization: `Bearer ${token}` } });
}
