/*
 * Maps every address of the app to a screen whose code is fetched only when it is needed. Public
 * pages come first, then two invite addresses without a page of their own, where the guard alone
 * decides what happens. Setup, sign-in and the signed-in frame follow, and a wildcard sends
 * whatever is left to `home`.
 */
import type { Routes } from '@angular/router';
import { paintBeforeNavigation } from './core/navigation/paint-before-navigation';
import {
  authGuard,
  landingGuard,
  maintenanceGuard,
  maintenancePageGuard,
  softMaintenanceGuard,
  welcomeGuard,
} from './core/navigation/guards';
import { inviteLinkGuard, roomInviteLinkGuard } from './core/navigation/invite-guards';

/**
 * The first entry that fits is taken, so the public addresses stand above the signed-in frame. The build reads
 * this table and those that it loads (tools/screens.ts), so entries are plain object literals. Public pages whose
 * links are shared have their titles in `contract/rules/pages/`, as the server writes them too.
 */
export const appRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    canActivate: [landingGuard],
    // `pathMatch: 'full'` keeps this entry to the bare address. The signed-in frame below has an
    // empty path too, but as a prefix, so it takes the longer addresses.
    loadComponent: () => import('./pages/landing/landing').then(module => module.Landing),
  },
  { path: 'landing', redirectTo: '', pathMatch: 'full' },
  {
    path: 'terms',
    loadComponent: () => import('./pages/legal/terms-page').then(module => module.TermsPage),
  },
  {
    path: 'privacy',
    loadComponent: () => import('./pages/legal/privacy-page').then(module => module.PrivacyPage),
  },
  {
    path: 'cookies',
    loadComponent: () => import('./pages/legal/cookies-page').then(module => module.CookiesPage),
  },
  {
    path: 'schools',
    loadComponent: () => import('./pages/audience/landing-teacher').then(module => module.LandingTeacher),
  },
  {
    path: 'landing-parents',
    loadComponent: () => import('./pages/audience/landing-parent').then(module => module.LandingParent),
  },
  {
    path: 'contact',
    loadComponent: () => import('./pages/contact/contact').then(module => module.Contact),
  },
  {
    path: 'u/:handle',
    title: 'پروفایل | کتاوو',
    // Component input binding is switched on for the router, so `handle` reaches the page as an
    // input of that name if it declares one.
    loadComponent: () =>
      import('./pages/public-profile/public-profile').then(module => module.PublicProfilePage),
  },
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
    // When both guards turn the visitor away, the answer of the one listed first counts, so
    // maintenance goes before sign-in.
    loadComponent: () => import('./pages/setup/setup').then(module => module.Setup),
  },
  {
    path: 'auth',
    canActivate: [softMaintenanceGuard],
    // The router needs the child table to match the address, so it fetches this before
    // `softMaintenanceGuard` runs.
    loadChildren: () => import('./pages/auth/auth-routes').then(module => module.AUTH_ROUTES),
  },
  {
    path: '',
    canActivate: [maintenanceGuard, authGuard],
    canActivateChild: [paintBeforeNavigation],
    loadComponent: () => import('./layout/shell/shell').then(module => module.Shell),
    // `home` is not in this table, so the wildcard's redirect is matched afresh and passes this
    // entry's guards like any other address.
    loadChildren: () => import('./signed-in-routes').then(module => module.signedInRoutes),
  },
  { path: '**', redirectTo: 'home' },
];
