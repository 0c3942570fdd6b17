import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NetworkHealth } from './network-health';

/** For what a bad line may have lost: calls back each time the server answers again, as long as its owner lives. */
export function whenLineIsBack(askAgain: () => unknown) {
  inject(NetworkHealth).back.pipe(takeUntilDestroyed()).subscribe(askAgain);
}
