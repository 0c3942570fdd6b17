import type { Routes } from '@angular/router';
import { authGuard } from './core/navigation/guards';

export const appRoutes: Routes = [
  {
    path: 'auth/login',
    title: 'ورود | کتاوو',
    loadComponent: () => import('./pages/sign-in/sign-in-page').then(module => module.SignInPage),
  },
  {
    path: '',
    canActivate: [authGuard],
    loadComponent: () => import('./layout/frame/frame').then(module => module.Shell),
    children: [
      {
        path: 'home',
        title: 'خانه | کتاوو',
        loadComponent: () => import('./pages/home/home').then(module => module.Home),
      },
    ],
  },
  { path: '**', redirectTo: 'home' },
];
