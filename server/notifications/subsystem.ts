/*
 * Puts the routes, hub, controls and two jobs of notifications into one object. `remindOfStudy` is
 * handed over uncalled, since it needs the context before it yields a job handler.
 */
import type { Subsystem } from '../subsystem';
import { notificationControls } from './notification-controls';
import { notificationHub } from './notification-hub';
import { notificationRoutes } from './notification-routes';
import { sendPush } from './push/send-push';
import { remindOfStudy } from './study-reminder';

export const notifications: Subsystem = {
  name: 'notifications',
  routes: notificationRoutes,
  hubs: { notifications: notificationHub },
  jobs: { 'notifications.study-reminder': remindOfStudy, 'notifications.push': sendPush },
  controls: notificationControls,
};
