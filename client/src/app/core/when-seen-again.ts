import type { DestroyRef } from '@angular/core';

/** Calls back whenever the page comes back into view, until its owner is destroyed. */
export function whenSeenAgain(owner: DestroyRef, callback: () => unknown) {
  const look = () => {
    if (!document.hidden) callback();
  };
  document.addEventListener('visibilitychange', look);
  owner.onDestroy(() => document.removeEventListener('visibilitychange', look));
}
