import { DOCUMENT, inject, Injectable, signal } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { first } from 'rxjs';

const MIN_VISIBLE_MS = 900;
const FADE_MS = 450;

/** Takes away the splash that the start page paints before any of the app's code is there, once there is a screen. */
@Injectable({ providedIn: 'root' })
export class SplashController {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);
  private readonly _done = signal(false);
  readonly done = this._done.asReadonly();

  watch() {
    if (!this.splash) return this._done.set(true);
    this.router.events.pipe(first(event => event instanceof NavigationEnd)).subscribe(() => this.dismiss());
  }

  private dismiss() {
    const rest = MIN_VISIBLE_MS - performance.now(); // a slow start needs no longer splash
    if (rest > 0) setTimeout(() => this.fade(), rest);
    else this.fade();
  }

  private fade() {
    const { splash } = this;
    if (!splash) return this._done.set(true);
    splash.classList.add('is-leaving');
    setTimeout(() => {
      splash.remove();
      this._done.set(true);
    }, FADE_MS);
  }

  private get splash() {
    return this.document.getElementById('app-splash');
  }
}
