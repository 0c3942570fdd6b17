/*
 * Turns a press of the phone's back button into one step. Registered handlers are asked first; if
 * none takes the press, it leaves the call on screen, closes the app on its first screens or goes
 * back through the history. Presses share one flag, so that a second one can't leave the same call
 * again.
 */
import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NavigationHistory } from '../navigation/navigation-history';
import { BackHandlers } from './back-handlers';
import { LIVE_CALL, type LiveCall } from './live-call';
import { PhoneBridge } from './phone-bridge';
import type { AppPlugin } from './phone-plugins';

const WHERE_BACK_LEAVES_THE_APP = ['/home', '/auth/login'];

/** What the phone's back button does: closes the topmost thing, ends the call on screen, goes back or leaves. */
@Injectable({ providedIn: 'root' })
export class PhoneBackButton {
  private readonly call = inject(LIVE_CALL);
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly history = inject(NavigationHistory);
  private readonly app = inject(PhoneBridge).plugin<AppPlugin>('App');
  private readonly handlers = inject(BackHandlers);
  private leaving = false;

  async watch() {
    await this.app.addListener('backButton', ({ canGoBack }) => void this.press(canGoBack));
  }

  private async press(canGoBack: boolean) {
    while (this.history.wayBack) await this.history.wayBack; // this press is meant for the screen to come
    if (this.handlers.ask() || this.leaving) return;
    const call = this.call();
    // Query and fragment are cut off before comparing, so /home?from=widget still counts as /home.
    const [path = ''] = this.router.url.split(/[?#]/, 1);
    if (call?.backEndsCall()) await this.leave(call, canGoBack);
    else if (WHERE_BACK_LEAVES_THE_APP.includes(path)) await this.app.exitApp().catch(() => undefined);
    else this.history.back('/home');
  }

  private async leave(call: LiveCall, canGoBack: boolean) {
    // Read before the call is left, because it may have no room any more afterwards.
    const roomId = call.roomId();
    this.leaving = true;
    try {
      await call.leave('back');
    } finally {
      // Reset after a failed leave too, or each later press that no handler takes would be
      // dropped.
      this.leaving = false;
    }
    if (canGoBack) this.location.back();
    else await this.router.navigate(roomId ? ['/rooms', roomId] : ['/rooms']);
  }
}
