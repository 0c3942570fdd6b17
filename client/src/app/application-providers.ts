import { provideHttpClient, withFetch, withInterceptors } from '@angular/common/http';
import { inject, provideAppInitializer, provideBrowserGlobalErrorListeners } from '@angular/core';
import { provideRouter, withComponentInputBinding, withInMemoryScrolling } from '@angular/router';
import { appRoutes } from './app.routes';
import { AuthSessionService } from './core/session/auth-session-service';

export const applicationProviders = [
  provideBrowserGlobalErrorListeners(),
  provideRouter(
    appRoutes,
    withComponentInputBinding(),
    withInMemoryScrolling({ scrollPositionRestoration: 'enabled', anchorScrolling: 'enabled' }),
  ),
  provideHttpClient(withFetch(), withInterceptors([])),
  provideAppInitializer(() => inject(AuthSessionService).initialize()),
];
