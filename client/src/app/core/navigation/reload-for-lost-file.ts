import { inject } from '@angular/core';
import { type NavigationError, Router } from '@angular/router';
import { Restarts } from '../live/restarts';
import { tabStorage } from '../storage';

const KEY = 'ketavo_loaded_anew';
const PAUSE_MS = 15_000;
const LOST_FILE = /module/i;

let isReloading = false;
/** The page is about to give way to a new one. */
export const isPageLeaving = () => isReloading;

let retries: Restarts | undefined;

/**
 * A screen's files may be gone after an update. The page is then loaded again, at the address that was asked for.
 * Not so when the server can't be reached, as nothing may come in its place. Gives whether it was a lost file.
 */
export function reloadForLostFile({ url, error }: Pick<NavigationError, 'url' | 'error'>): boolean {
  const triedAt = Number(tabStorage.read(KEY));
  const isLost = error instanceof TypeError && LOST_FILE.test(error.message);
  if (!isLost || !navigator.onLine || error.cause instanceof TypeError) return isLost;
  if (Date.now() - triedAt < PAUSE_MS) return true;
  if (tabStorage.write(KEY, String(Date.now()))) {
    isReloading = true;
    location.assign(url);
  }
  return true;
}

/** As long as there is no screen at all, the first one is tried again and again, and the splash stays. */
export function retryFirstScreen(failure: NavigationError) {
  const router = inject(Router);
  if (!reloadForLostFile(failure) || isReloading || router.navigated) return;
  retries ??= new Restarts(() => router.navigateByUrl(failure.url, { replaceUrl: true }));
  retries.schedule();
}
