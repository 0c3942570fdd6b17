/*
 * Lists what the app is started with: the router, the HTTP client, the work done before the first
 * screen and the service worker. The session is initialized here, and Angular finishes starting
 * only when the promises or observables that initializers return are done.
 */
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { inject, isDevMode, provideAppInitializer, provideBrowserGlobalErrorListeners } from '@angular/core';
import { REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import {
  provideRouter,
  RouteReuseStrategy,
  withComponentInputBinding,
  withInMemoryScrolling,
  withNavigationErrorHandler,
} from '@angular/router';
import { provideServiceWorker } from '@angular/service-worker';
import { appRoutes } from './app.routes';
import { interceptors } from './core/api/interceptors';
import { retryFirstScreen } from './core/navigation/reload-for-lost-file';
import { RouteReuse } from './core/navigation/route-reuse';
import { updateSeoTags } from './core/seo/update-seo-tags';
import { AuthSessionService } from './core/session/auth-session-service';
import { galleryRoutes } from './gallery-routes';

/**
 * The gallery's routes must stand before `appRoutes`, whose wildcard would otherwise swallow them.
 * `useExisting` hands the router the same `RouteReuse` instance that others inject. The service
 * worker is registered once the app is stable, or after 8 seconds if it is not stable by then.
 */
export const applicationProviders = [
  provideBrowserGlobalErrorListeners(),
  provideRouter(
    [...galleryRoutes, ...appRoutes],
    withComponentInputBinding(),
    withNavigationErrorHandler(retryFirstScreen),
    withInMemoryScrolling({ scrollPositionRestoration: 'enabled', anchorScrolling: 'enabled' }),
  ),
  { provide: RouteReuseStrategy, useExisting: RouteReuse },
  provideHttpClient(withInterceptors(interceptors)),
  // Each style sheet that comes or goes makes the browser look at the whole page again.
  { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
  provideAppInitializer(() => inject(AuthSessionService).initialize()),
  provideAppInitializer(updateSeoTags),
  provideServiceWorker('ngsw-worker.js', {
    enabled: !isDevMode(),
    registrationStrategy: 'registerWhenStable:8000', // what it fetches must not slow the first screen down
  }),
];
