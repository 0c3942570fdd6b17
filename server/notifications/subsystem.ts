import type { Subsystem } from '../core/subsystem';
import { notificationControls } from './notification-controls';
import { notificationHub } from './notification-hub';
import { notificationRoutes } from './notification-routes';
import { remindOfStudy } from './study-reminder';

export const notifications: Subsystem = {
  name: 'notifications',
  routes: notificationRoutes,
  hubs: { notifications: notificationHub },
  jobs: { 'notifications.study-reminder': remindOfStudy },
  controls: notificationControls,
};
