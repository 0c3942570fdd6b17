import type { Routes } from '@angular/router';
import { featureGuard } from './core/navigation/guards';

/**
 * The screens inside the signed-in frame. A line each, so that two that join at once don't get in each other's
 * way. What leads to them stands in layout/navigation/destinations.ts.
 */
// prettier-ignore
export const signedInRoutes: Routes = [
  { path: 'home', title: 'خانه | کتاوو', loadComponent: () => import('./pages/home/home').then(m => m.Home) },
  { path: 'study', title: 'مطالعه | کتاوو', loadComponent: () => import('./pages/study/study').then(m => m.Study) },
  { path: 'tavik', title: 'تاویک | کتاوو', loadComponent: () => import('./pages/tavik/tavik').then(m => m.Tavik) },
  { path: 'analytics', title: 'آنالیز | کتاوو', loadComponent: () => import('./pages/analytics/analytics').then(m => m.Analytics) },
  { path: 'profile', title: 'پروفایل | کتاوو', loadComponent: () => import('./pages/profile/profile').then(m => m.Profile) },
  { path: 'planning', title: 'برنامه‌ریزی | کتاوو', loadComponent: () => import('./pages/planning/planning-page').then(m => m.PlanningPage) },
  { path: 'knowledge', title: 'دانشنامه | کتاوو', loadComponent: () => import('./pages/knowledge/knowledge-page').then(m => m.KnowledgePage) },
  { path: 'search', title: 'جستجو | کتاوو', loadComponent: () => import('./pages/search/search').then(m => m.Search) },
  { path: 'calendar', title: 'تقویم | کتاوو', loadComponent: () => import('./pages/calendar/calendar-page').then(m => m.CalendarPage) },
  { path: 'settings', title: 'تنظیمات | کتاوو', loadComponent: () => import('./pages/settings/settings').then(m => m.Settings) },
  { path: 'tools', title: 'کارگاه | کتاوو', loadComponent: () => import('./pages/tools/tools-page').then(m => m.ToolsPage) },
  { path: 'leaderboard', title: 'برترین‌ها | کتاوو', canActivate: [featureGuard], data: { feature: 'leaderboard' }, loadComponent: () => import('./pages/leaderboard/leaderboard').then(m => m.Leaderboard) },
  { path: 'rooms', title: 'اتاق‌های مطالعه | کتاوو', canActivate: [featureGuard], data: { feature: 'studyRooms' }, loadComponent: () => import('./pages/rooms/rooms-list').then(m => m.RoomsListPage) },
  { path: 'rooms/:id', title: 'اتاق مطالعه | کتاوو', data: { feature: 'studyRooms', anewFor: 'id' }, canActivate: [featureGuard], loadComponent: () => import('./pages/room/room-detail-page').then(m => m.RoomDetailPage) },
  { path: 'study-room', redirectTo: 'rooms' },
  { path: 'rooms/:id/voice', title: 'ویس چت اتاق | کتاوو', canActivate: [featureGuard], data: { feature: 'studyRooms' }, loadComponent: () => import('./pages/voice-room/voice-room-page').then(m => m.VoiceRoomPage) },
  { path: 'invite', title: 'دعوت دوستان | کتاوو', loadComponent: () => import('./pages/invite/invite').then(m => m.Invite) },
  { path: 'activity', title: 'ثبت فعالیت | کتاوو', loadComponent: () => import('./pages/activity/activity-page').then(m => m.ActivityPage) },
  { path: 'users/:id', title: 'پروفایل | کتاوو', loadComponent: () => import('./pages/user-profile/user-profile').then(m => m.UserProfilePage) },
];
