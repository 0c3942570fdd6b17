import type { NavigationError } from '@angular/router';
import { tabStorage } from '../storage';

const KEY = 'ketavo_loaded_anew';
const PAUSE_MS = 15_000;
const LOST_FILE = /module/i;

/**
 * A screen's files may be gone after an update, or have been lost on a bad line. The page is then loaded again,
 * at the address that was asked for.
 */
export function reloadForLostFile({ url, error }: Pick<NavigationError, 'url' | 'error'>) {
  const triedAt = Number(tabStorage.read(KEY));
  const isLost = error instanceof TypeError && LOST_FILE.test(error.message);
  if (!isLost || !navigator.onLine || Date.now() - triedAt < PAUSE_MS) return;
  if (tabStorage.write(KEY, String(Date.now()))) location.assign(url);
}
