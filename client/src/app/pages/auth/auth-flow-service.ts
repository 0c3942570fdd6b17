import { inject, Injectable, signal } from '@angular/core';
import { type Params, Router, type UrlTree } from '@angular/router';
import { PendingInviteService } from '#app/core/invites/pending-invite-service';
import { safeReturnUrl } from '#app/core/navigation/safe-return-url';
import { AuthSessionService } from '#app/core/session/auth-session-service';

/** Leads through the pages of the sign-in area and out of it, and holds what they share. */
@Injectable({ providedIn: 'root' })
export class AuthFlowService {
  private readonly router = inject(Router);
  private readonly session = inject(AuthSessionService);
  private readonly invites = inject(PendingInviteService);

  /** The mobile number in Latin digits: what was typed on one page stands on the next. */
  readonly phone = signal('');
  /** What is read out to those who don't see the page. */
  readonly announcement = signal('');
  private readonly _leaving = signal(false);
  /** On the way to the code page or out of the area: no time for another submit. */
  readonly leaving = this._leaving.asReadonly();
  private sendOnArrival = false;

  /** Opens the code page, which sends a code to this number by itself. */
  async handOffToCodeStep(phone: string) {
    this.phone.set(phone);
    this.sendOnArrival = true;
    await this.leave(this.router.createUrlTree(['/auth/otp'], { queryParams: this.carriedParams() }), false);
  }

  takeSendOnArrival(): boolean {
    const asked = this.sendOnArrival;
    this.sendOnArrival = false;
    return asked;
  }

  /** Where the user wanted to go before having to sign in. */
  returnUrl(): string | null {
    const values = this.router.parseUrl(this.router.url).queryParamMap.getAll('returnUrl');
    return values.length === 1 ? values[0]! : null;
  }

  carriedParams(): Params {
    const returnUrl = this.returnUrl();
    return returnUrl ? { returnUrl } : {};
  }

  announce(text: string) {
    this.announcement.set(text);
  }

  /** After a sign-in: redeems a pending invite on the side and leaves the sign-in area. */
  async finish({ offerSetup }: { offerSetup: boolean }) {
    this.invites.redeemIfPending().subscribe();
    const user = this.session.user();
    const setup = offerSetup && user && !user.grade && !user.field;
    const target = setup
      ? this.router.createUrlTree(['/setup'], { queryParams: this.carriedParams() })
      : this.router.parseUrl(safeReturnUrl(this.returnUrl()));
    if (await this.leave(target, true)) this.phone.set('');
  }

  private async leave(target: UrlTree, replaceUrl: boolean): Promise<boolean> {
    this._leaving.set(true);
    try {
      return await this.router.navigateByUrl(target, { replaceUrl });
    } finally {
      this._leaving.set(false);
    }
  }
}
