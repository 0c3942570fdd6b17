import { inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map } from 'rxjs';

/** The address after redirects, which changes only when a navigation has ended. Call it where you may inject. */
export function currentUrl(): Signal<string> {
  const router = inject(Router);
  const addresses = router.events.pipe(
    filter(event => event instanceof NavigationEnd),
    map(event => event.urlAfterRedirects),
  );
  return toSignal(addresses, { initialValue: router.url });
}
