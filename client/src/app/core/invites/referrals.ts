import { InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';
import type { ResponseEnvelope } from '../api/envelope';

export interface PendingInvite {
  code: string;
  inviterFirstName: string;
}

/** What a pending invite needs of the referral client, which lives among the features. */
export interface Referrals {
  inviter(code: string): Observable<ResponseEnvelope<PendingInvite>>;
  redeem(code: string, channel: 'Link'): Observable<ResponseEnvelope>;
}

export const REFERRALS = new InjectionToken<Referrals>('referrals');
