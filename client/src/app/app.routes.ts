import { inject } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import { paintBeforeNavigation } from './core/navigation/paint-before-navigation';
import {
  authGuard,
  maintenanceGuard,
  maintenancePageGuard,
  softMaintenanceGuard,
  welcomeGuard,
} from './core/navigation/guards';
import { AuthSessionService } from './core/session/auth-session-service';
import type { LegalDocKey } from './legal/documents/legal-document';
import { inviteLinkGuard, roomInviteLinkGuard } from './core/navigation/invite-guards';

/** Set by the build: false in production. */
declare const ngDevMode: unknown;

/** Not in the build that users get. */
const galleryRoutes: Routes =
  typeof ngDevMode === 'undefined' || ngDevMode
    ? [
        {
          path: 'gallery',
          title: 'اجزا | کتاوو',
          loadComponent: () => import('./pages/gallery/gallery').then(module => module.Gallery),
        },
      ]
    : [];

/**
 * The first entry that fits is taken, so the public addresses stand above the signed-in frame. A screen
 * joins when it is there; until then its address leads home.
 */
export const appRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    redirectTo: () => (inject(AuthSessionService).isAuthenticated() ? 'home' : 'welcome'),
  },
  ...galleryRoutes,
  legalRoute('terms', 'قوانین و مقررات | کتاوو'),
  legalRoute('privacy', 'حریم خصوصی | کتاوو'),
  legalRoute('cookies', 'کوکی‌ها | کتاوو'),
  { path: 'i/:code', canActivate: [inviteLinkGuard], children: [] },
  { path: 'r/:code', canActivate: [roomInviteLinkGuard], children: [] },
  {
    path: 'welcome',
    title: 'خوش آمدید | کتاوو',
    canActivate: [welcomeGuard],
    loadComponent: () => import('./pages/welcome/onboarding').then(module => module.Onboarding),
  },
  {
    path: 'maintenance',
    title: 'در حال به‌روزرسانی | کتاوو',
    canActivate: [maintenancePageGuard],
    loadComponent: () => import('./pages/maintenance/maintenance').then(module => module.Maintenance),
  },
  {
    path: 'setup',
    title: 'تکمیل پروفایل | کتاوو',
    canActivate: [maintenanceGuard, authGuard],
    loadComponent: () => import('./pages/setup/setup').then(module => module.Setup),
  },
  {
    path: 'auth',
    canActivate: [softMaintenanceGuard],
    loadChildren: () => import('./pages/auth/auth-routes').then(module => module.AUTH_ROUTES),
  },
  {
    path: '',
    canActivate: [maintenanceGuard, authGuard],
    canActivateChild: [paintBeforeNavigation],
    loadComponent: () => import('./layout/shell/shell').then(module => module.Shell),
    children: [
      {
        path: 'home',
        title: 'خانه | کتاوو',
        loadComponent: () => import('./pages/home/home').then(module => module.Home),
      },
      {
        path: 'study',
        title: 'مطالعه | کتاوو',
        loadComponent: () => import('./pages/study/study').then(module => module.Study),
      },
      {
        path: 'activity',
        title: 'ثبت فعالیت | کتاوو',
        loadComponent: () => import('./pages/activity/activity-page').then(module => module.ActivityPage),
      },
      {
        path: 'invite',
        title: 'دعوت دوستان | کتاوو',
        loadComponent: () => import('./pages/invite/invite').then(module => module.Invite),
      },
    ],
  },
  { path: '**', redirectTo: 'home' },
];

/** An entry each, so that going from one document to another makes a new page. */
function legalRoute(path: LegalDocKey, title: string): Route {
  return {
    path,
    title,
    data: { legal: path },
    loadComponent: () => import('./pages/legal/legal-page').then(module => module.LegalPage),
  };
}
