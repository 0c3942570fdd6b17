import type { DestroyRef } from '@angular/core';

/**
 * Calls back whenever a hidden page is shown again, until its owner is destroyed: for what stood still meanwhile, such
 * as timers and connections. What may have been changed elsewhere is loaded again at each `revalidation`.
 */
export function whenPageVisible(owner: DestroyRef, callback: () => unknown) {
  const look = () => {
    if (!document.hidden) callback();
  };
  document.addEventListener('visibilitychange', look);
  owner.onDestroy(() => document.removeEventListener('visibilitychange', look));
}
