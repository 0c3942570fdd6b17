/*
 * Watches failed replies for the server's word that it is in maintenance, notes it in the
 * configuration, and leads the user away from pages that this closes, while the caller still gets
 * the failure.
 */
import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { tap } from 'rxjs';
import { AppConfigService } from '../config/app-config-service';
import { maintenanceAnswer } from '../config/maintenance-answer';
import { isClosedByMaintenance } from '../navigation/guards';

export const maintenanceInterceptor: HttpInterceptorFn = (request, next) => {
  // Injected before the request goes out, as `inject` would throw in the later callback.
  const config = inject(AppConfigService);
  const router = inject(Router);
  return next(request).pipe(
    tap({
      error: (failure: unknown) => {
        const answer = maintenanceAnswer(failure);
        if (!answer) return;
        config.markMaintenance(answer.message);
        // The guards wait for the configuration, and lead the user themselves.
        if (request.url.includes('/app/config') || !isClosedByMaintenance(router)) return;
        // Replaces the closed page in the history, so that going back does not return to it.
        void router.navigateByUrl('/maintenance', { replaceUrl: true });
      },
    }),
  );
};
