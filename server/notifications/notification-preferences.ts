import type { NotificationType } from '#contract/notifications';
import type { NotificationPreferences } from '#contract/settings';
import type { Query } from '../core/database';

const ALL: NotificationPreferences = {
  calendarReminder: true,
  studyReminder: true,
  followers: true,
  leaderboard: true,
  dailyRoom: true,
};

/** The switch that decides about a type of notification. Those without one always arrive. */
const SWITCHES: Record<NotificationType, keyof NotificationPreferences | null> = {
  'calendar.reminder': 'calendarReminder',
  'challenge.accepted': null,
  'challenge.declined': null,
  'challenge.finished': null,
  'challenge.invite': null,
  'follow.accepted': null,
  'follow.new': 'followers',
  'follow.request': 'followers',
  'leaderboard.rank': 'leaderboard',
  'level.up': null,
  'room.daily-open': 'dailyRoom',
  'study.reminder': 'studyReminder',
};

export async function notificationPreferencesOf(
  sql: Query,
  userId: string,
): Promise<NotificationPreferences> {
  const [kept] = await sql<NotificationPreferences[]>`
    select calendar_reminder, study_reminder, followers, leaderboard, daily_room
    from notifications.preferences where user_id = ${userId}`;
  return kept ?? ALL;
}

export async function saveNotificationPreferences(
  sql: Query,
  userId: string,
  preferences: NotificationPreferences,
) {
  await sql`
    insert into notifications.preferences ${sql({ userId, ...preferences })}
    on conflict (user_id) do update set ${sql(preferences)}`;
  return preferences;
}

export async function wants(sql: Query, userId: string, type: NotificationType): Promise<boolean> {
  const preference = SWITCHES[type];
  return !preference || (await notificationPreferencesOf(sql, userId))[preference];
}
