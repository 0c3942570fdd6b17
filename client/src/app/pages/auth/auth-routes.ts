/*
 * Nests the login, register and otp pages in one AuthFrame, so guestGuard is declared once, on the
 * parent, for the whole group. Each page is a dynamic import of its own. The redirect needs its
 * full path match: an empty path would otherwise match as a prefix of each sibling's address.
 */
import type { Routes } from '@angular/router';
import { guestGuard } from '#app/core/navigation/guards';
import { AuthFrame } from './frame/auth-frame';

/** The pages for signing in and up. `panel` chooses the words that the frame shows beside them. */
export const AUTH_ROUTES: Routes = [
  {
    path: '',
    component: AuthFrame,
    canActivate: [guestGuard],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'login' },
      {
        path: 'login',
        title: 'ورود | کتاوو',
        data: { panel: 'login' },
        loadComponent: () => import('./login/login').then(module => module.Login),
      },
      {
        path: 'register',
        title: 'ثبت‌نام | کتاوو',
        data: { panel: 'register' },
        loadComponent: () => import('./register/register').then(module => module.Register),
      },
      {
        path: 'otp',
        title: 'تأیید شماره | کتاوو',
        data: { panel: 'otp' },
        loadComponent: () => import('./otp/otp').then(module => module.Otp),
      },
    ],
  },
];
