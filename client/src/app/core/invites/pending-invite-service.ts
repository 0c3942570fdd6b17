import { inject, Injectable, signal } from '@angular/core';
import { catchError, defaultIfEmpty, map, type Observable, of, take } from 'rxjs';
import { isObject } from '../api/envelope';
import { storage } from '../storage';
import { type PendingInvite, REFERRALS } from './referrals';

const KEY = 'ketavo.pendingInvite';

/** Who invited a visitor, kept until the visitor has signed in and the invite can be redeemed. */
@Injectable({ providedIn: 'root' })
export class PendingInviteService {
  private readonly referrals = inject(REFERRALS);
  private readonly _invite = signal(kept());
  readonly invite = this._invite.asReadonly();

  /** Looks a code up and remembers whose it is. */
  resolve(code: string): Observable<PendingInvite | null> {
    if (!code) return of(null);
    return this.referrals.inviter(code).pipe(
      take(1),
      map(invite => this.remember(invite)),
      catchError(() => of(null)),
      defaultIfEmpty(null),
    );
  }

  /** Redeems the invite, once whatever comes of it, and tells whether the server took it. */
  redeemIfPending(): Observable<boolean> {
    const invite = this.invite();
    if (!invite) return of(false);
    return this.referrals.redeem(invite.code, 'Link').pipe(
      take(1),
      map(() => true),
      catchError(() => of(false)),
      map(success => {
        this.forget();
        return success;
      }),
    );
  }

  private remember(invite: PendingInvite): PendingInvite {
    storage.write(KEY, JSON.stringify(invite));
    this._invite.set(invite);
    return invite;
  }

  private forget() {
    storage.remove(KEY);
    this._invite.set(null);
  }
}

function kept(): PendingInvite | null {
  const stored = storage.readJson(KEY);
  if (!isObject(stored)) return null;
  const { code, inviterFirstName } = stored as Partial<PendingInvite>;
  return typeof code === 'string' && typeof inviterFirstName === 'string' ? { code, inviterFirstName } : null;
}
