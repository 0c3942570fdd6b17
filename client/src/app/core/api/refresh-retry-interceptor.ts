import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, from, switchMap, throwError } from 'rxjs';
import { AuthSessionService } from '../session/auth-session-service';
import { CurrentSession } from '../session/current-session';
import { isApiUrl } from './api-url';
import { withToken } from './auth-header-interceptor';
import { isUnauthorized } from './error-message';

/** A 401 of these is about what was typed, or has no session behind it. */
const NO_RETRY = [
  '/identity/login',
  '/identity/register',
  '/identity/refresh',
  '/identity/logout',
  '/identity/otp/send',
  '/identity/otp/check',
  '/identity/otp/verify',
  '/identity/forgot-password',
];

/** Answers a 401 by one refresh, and that by one more try or the end of the session. */
export const refreshRetryInterceptor: HttpInterceptorFn = (request, next) => {
  if (!isApiUrl(request.url) || NO_RETRY.some(path => request.url.includes(path))) return next(request);
  const session = inject(AuthSessionService);
  const router = inject(Router);
  const asked = inject(CurrentSession).of(request.context);
  const isStillThere = () => session.isAuthenticated() && !asked.aborted;

  const openSignIn = () => {
    const queryParams = { reason: 'expired', returnUrl: router.url };
    void router.navigate(['/auth/login'], { queryParams });
  };

  return next(request).pipe(
    catchError((failure: unknown) => {
      const refused = throwError(() => failure);
      if (!isUnauthorized(failure)) return refused;
      if (!isStillThere()) {
        // The server ended the session in the background, and its last screen is still open.
        if (session.endedBecause() && !router.url.startsWith('/auth')) openSignIn();
        return refused;
      }
      return from(session.refreshOutcome()).pipe(
        switchMap(outcome => {
          if (outcome === 'network' || !isStillThere()) return refused;
          if (outcome === 'ok') return next(withToken(request, session.getAccessToken()!));
          void session.logout();
          openSignIn();
          return refused;
        }),
      );
    }),
  );
};
