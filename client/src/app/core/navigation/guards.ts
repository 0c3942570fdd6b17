import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { AuthSessionService } from '../session/auth-session-service';

/** Lets signed-in users pass and sends everyone else to the sign-in page. */
export const authGuard: CanActivateFn = () =>
  inject(AuthSessionService).isAuthenticated() || inject(Router).createUrlTree(['/auth/login']);
