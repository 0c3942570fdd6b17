import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
} from '@angular/router';
import { first, firstValueFrom } from 'rxjs';
import { within } from '../within';

const REMEMBERED = 200;
const TIMEOUT_MS = 3000;
const arrivals = [NavigationEnd, NavigationCancel, NavigationError, NavigationSkipped];

interface Step {
  /** Started by the browser's back or forward. */
  popped: boolean;
  /** The navigation whose place in the browser's history is returned to. */
  restoredId?: number;
  replaced: boolean;
}

/** Knows whether there is a page of the app to go back to. */
@Injectable({ providedIn: 'root' })
export class NavigationHistory {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly depths = new Map<number, number>();
  private depth = 0;
  /** By depth. */
  private readonly addresses: string[] = [];
  private started = false;
  /** The way back to an earlier screen, until that is there. */
  wayBack?: Promise<unknown> | undefined;
  private pending?: Step;
  private redirected?: Step;

  constructor() {
    this.router.events.subscribe(event => {
      if (event instanceof NavigationStart) this.start(event);
      else if (event instanceof NavigationEnd) this.end(event);
      else if (event instanceof NavigationCancel || event instanceof NavigationError) this.cancel(event);
    });
  }

  canGoBack(): boolean {
    return this.depth > 0;
  }

  /** Once for each screen, however often its button is pressed. */
  back(fallback: string) {
    this.leave(() => (this.canGoBack() ? this.location.back() : this.router.navigateByUrl(fallback)));
  }

  /**
   * Closes the page that is open, so that going back from the other one does not open it again. Gives false where the
   * other one can't be opened.
   */
  async closeTo(address: string): Promise<boolean> {
    const isBefore = this.canGoBack() && this.addresses[this.depth - 1] === address;
    if (!isBefore) return this.router.navigateByUrl(address, { replaceUrl: true });
    this.leave(() => this.location.back());
    return true;
  }

  private leave(go: () => unknown) {
    if (this.wayBack) return;
    const arrival = this.router.events.pipe(first(event => arrivals.some(kind => event instanceof kind)));
    this.wayBack = within(firstValueFrom(arrival), TIMEOUT_MS, null).then(() => delete this.wayBack);
    go();
  }

  private start({ navigationTrigger, restoredState }: NavigationStart) {
    this.pending = this.redirected ?? {
      popped: navigationTrigger !== 'imperative',
      restoredId: restoredState?.navigationId,
      replaced: this.router.currentNavigation()?.extras.replaceUrl ?? false,
    };
    delete this.redirected;
  }

  private cancel(event: NavigationCancel | NavigationError) {
    const redirects = event instanceof NavigationCancel && event.code === NavigationCancellationCode.Redirect;
    // A guard's answer to the browser's back takes over the place that back led to.
    if (redirects && this.pending?.popped) this.redirected = this.pending;
    delete this.pending;
  }

  private end({ id, urlAfterRedirects }: NavigationEnd) {
    const { popped, restoredId, replaced } = this.pending ?? { popped: false, replaced: false };
    if (!this.started) this.depth = 0;
    else if (popped) this.depth = this.depths.get(restoredId ?? NaN) ?? this.depth;
    else if (!replaced) this.depth++;
    this.started = true;
    delete this.pending;

    this.addresses[this.depth] = urlAfterRedirects;
    this.depths.set(id, this.depth);
    if (this.depths.size > REMEMBERED) this.depths.delete(this.depths.keys().next().value!);
  }
}
