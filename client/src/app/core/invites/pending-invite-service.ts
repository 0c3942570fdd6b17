import { Injectable, signal } from '@angular/core';
import { catchError, defaultIfEmpty, map, type Observable, of, take } from 'rxjs';
import { ReferralChannel } from '#contract/rules/referral-channel';
import type { ReferralEndpoints } from '#contract/referral';
import { isObject } from '../api/envelope';
import { serverApi } from '../api/server-api';
import { storage } from '../storage';

export interface PendingInvite {
  code: string;
  inviterFirstName: string;
}

const KEY = 'ketavo.pendingInvite';

/** Who invited a visitor, kept until the visitor has signed in and the invite can be redeemed. */
@Injectable({ providedIn: 'root' })
export class PendingInviteService {
  private readonly ask = serverApi<ReferralEndpoints>();
  private readonly _invite = signal(kept());
  readonly invite = this._invite.asReadonly();

  /** Looks a code up and remembers whose it is. */
  resolve(code: string): Observable<PendingInvite | null> {
    if (!code) return of(null);
    return this.ask('GET /referral/code/:code', { path: { code } }).pipe(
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
    const body = { code: invite.code, channel: ReferralChannel.Link, deviceFingerprint: null };
    return this.ask('POST /referral/redeem', { body }).pipe(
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
