import type { Routes } from '@angular/router';

/** The screens inside the signed-in frame. Links to a screen appear by themselves once it stands here. */
export const signedInRoutes: Routes = [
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
    path: 'invite',
    title: 'دعوت دوستان | کتاوو',
    loadComponent: () => import('./pages/invite/invite').then(module => module.Invite),
  },
  {
    path: 'activity',
    title: 'ثبت فعالیت | کتاوو',
    loadComponent: () => import('./pages/activity/activity-page').then(module => module.ActivityPage),
  },
  {
    path: 'analytics',
    title: 'آنالیز | کتاوو',
    loadComponent: () => import('./pages/analytics/analytics').then(module => module.Analytics),
  },
  {
    path: 'knowledge',
    title: 'دانشنامه | کتاوو',
    loadComponent: () => import('./pages/knowledge/knowledge-page').then(module => module.KnowledgePage),
  },
  {
    path: 'tools',
    title: 'کارگاه | کتاوو',
    loadComponent: () => import('./pages/tools/tools-page').then(module => module.ToolsPage),
  },
  {
    path: 'calendar',
    title: 'تقویم | کتاوو',
    loadComponent: () => import('./pages/calendar/calendar-page').then(module => module.CalendarPage),
  },
  {
    path: 'planning',
    title: 'برنامه‌ریزی | کتاوو',
    loadComponent: () => import('./pages/planning/planning-page').then(module => module.PlanningPage),
  },
];
