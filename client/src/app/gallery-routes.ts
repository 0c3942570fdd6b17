import type { Routes } from '@angular/router';

/** Set by the build: false in production. */
declare const ngDevMode: unknown;

/** Not in the build that users get. */
export const galleryRoutes: Routes =
  typeof ngDevMode === 'undefined' || ngDevMode
    ? [
        {
          path: 'gallery',
          title: 'اجزا | کتاوو',
          loadComponent: () => import('./pages/gallery/gallery').then(module => module.Gallery),
        },
      ]
    : [];
