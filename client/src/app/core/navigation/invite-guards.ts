import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { AsyncSubject, map, of, timeout } from 'rxjs';
import { type PendingInvite, PendingInviteService } from '../invites/pending-invite-service';
import { AuthSessionService } from '../session/auth-session-service';

/** The screen is empty until then. A friend who is found later is still named at the sign-up. */
const TIMEOUT_MS = 6000;

/** Links are copied by hand too: small letters, spaces and dashes do no harm. */
export const readCode = (text: string | null, length: number) =>
  (text ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, length);

/** Leads from a friend's link to the invite page, or a visitor to the sign-up, where the friend is named. */
export const inviteLinkGuard: CanActivateFn = ({ paramMap }) => {
  const router = inject(Router);
  const code = readCode(paramMap.get('code'), 12);
  const withQuery = (path: string, queryParams: object) => router.createUrlTree([path], { queryParams });
  if (inject(AuthSessionService).isAuthenticated()) return withQuery('/invite', code ? { code } : {});
  const friend = new AsyncSubject<PendingInvite | null>();
  inject(PendingInviteService).resolve(code).subscribe(friend);
  return friend.pipe(
    timeout({ first: TIMEOUT_MS, with: () => of(null) }),
    map(invite => withQuery('/auth/register', invite ? { ref: invite.code } : {})),
  );
};

/** Leads to the rooms, where the code opens the right one; a visitor signs in first and comes back here. */
export const roomInviteLinkGuard: CanActivateFn = ({ paramMap }, { url }) => {
  const router = inject(Router);
  if (!inject(AuthSessionService).isAuthenticated()) {
    return router.createUrlTree(['/auth/login'], { queryParams: { returnUrl: url } });
  }
  const join = readCode(paramMap.get('code'), 24);
  return router.createUrlTree(['/rooms'], { queryParams: join ? { join } : {} });
};
