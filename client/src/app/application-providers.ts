import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { inject, isDevMode, provideAppInitializer, provideBrowserGlobalErrorListeners } from '@angular/core';
import {
  provideRouter,
  withComponentInputBinding,
  withInMemoryScrolling,
  withNavigationErrorHandler,
} from '@angular/router';
import { provideServiceWorker } from '@angular/service-worker';
import { appRoutes } from './app.routes';
import { interceptors } from './core/api/interceptors';
import { REFERRALS } from './core/invites/referrals';
import { loadAnew } from './core/navigation/load-anew';
import { updateSeoTags } from './core/seo/update-seo-tags';
import { AuthSessionService } from './core/session/auth-session-service';
import { ReferralService } from './features/referral/referral-service';

export const applicationProviders = [
  provideBrowserGlobalErrorListeners(),
  provideRouter(
    appRoutes,
    withComponentInputBinding(),
    withNavigationErrorHandler(loadAnew),
    withInMemoryScrolling({ scrollPositionRestoration: 'enabled', anchorScrolling: 'enabled' }),
  ),
  provideHttpClient(withInterceptors(interceptors)),
  { provide: REFERRALS, useExisting: ReferralService },
  provideAppInitializer(() => inject(AuthSessionService).initialize()),
  provideAppInitializer(updateSeoTags),
  provideServiceWorker('ngsw-worker.js', {
    enabled: !isDevMode(),
    registrationStrategy: 'registerWhenStable:8000', // what it fetches must not slow the first screen down
  }),
];
