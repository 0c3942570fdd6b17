import { InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';

export interface PendingInvite {
  code: string;
  inviterFirstName: string;
}

/** What a pending invite needs of the referral client, which lives among the features. */
export interface Referrals {
  inviter(code: string): Observable<PendingInvite>;
  redeem(code: string, channel: 'Link'): Observable<unknown>;
}

export const REFERRALS = new InjectionToken<Referrals>('referrals');
