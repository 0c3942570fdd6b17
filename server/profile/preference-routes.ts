import { NotificationPreferences, StudyPreferences, type UserSettings } from '#contract/settings';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import {
  notificationPreferencesOf,
  saveNotificationPreferences,
} from '../notifications/notification-preferences';
import { privacyFlagsOf } from './visibility';
import { saveStudyPreferences, studyPreferencesOf } from './study-preferences';

export function preferenceRoutes(api: Api, { sql }: Context) {
  api.get('/identity/settings', async ({ userId }): Promise<UserSettings> => {
    const [privacy, notifications, study] = await Promise.all([
      privacyFlagsOf(sql, userId),
      notificationPreferencesOf(sql, userId),
      studyPreferencesOf(sql, userId),
    ]);
    return { ...privacy, notifications, study };
  });

  api.put(
    '/identity/preferences/notifications',
    { schema: { body: NotificationPreferences } },
    ({ userId, body }) => saveNotificationPreferences(sql, userId, body),
  );
  api.put('/identity/preferences/study', { schema: { body: StudyPreferences } }, ({ userId, body }) =>
    saveStudyPreferences(sql, userId, body),
  );
}
