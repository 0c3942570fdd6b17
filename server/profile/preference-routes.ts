/*
 * Serves the settings screen: one read that gathers privacy, notification and study settings, and
 * one write for each of the last two. Both writes pass their reader as `stored`, so an edit of a
 * few fields can be laid over what is kept.
 */
import { NotificationPreferences, type SettingsEndpoints, StudyPreferences } from '#contract/settings';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import type { Context } from '../subsystem';
import {
  notificationPreferencesOf,
  saveNotificationPreferences,
} from '../notifications/notification-preferences';
import { privacyFlagsOf } from './visibility';
import { saveStudyPreferences, studyPreferencesOf } from './study-preferences';

export function preferenceRoutes(api: Api, { sql }: Context) {
  const serve = endpoints<SettingsEndpoints>(api);
  serve('GET /identity/settings', {}, async ({ userId }) => {
    // The three reads run side by side, and one refusal refuses the whole answer.
    const [privacy, notifications, study] = await Promise.all([
      privacyFlagsOf(sql, userId),
      notificationPreferencesOf(sql, userId),
      studyPreferencesOf(sql, userId),
    ]);
    // Privacy flags lie at the top level, the other two under their own names.
    return { ...privacy, notifications, study };
  });

  serve(
    'PUT /identity/preferences/notifications',
    {
      body: NotificationPreferences,
      edits: { stored: ({ userId }: OwnedId) => notificationPreferencesOf(sql, userId) },
    },
    ({ userId, body }) => saveNotificationPreferences(sql, userId, body),
  );
  serve(
    'PUT /identity/preferences/study',
    { body: StudyPreferences, edits: { stored: ({ userId }: OwnedId) => studyPreferencesOf(sql, userId) } },
    ({ userId, body }) => saveStudyPreferences(sql, userId, body),
  );
}
