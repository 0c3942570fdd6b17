import type { NotificationPreferences } from '#contract/settings';
import type { Query } from '../core/database';

const ALL: NotificationPreferences = {
  calendarReminder: true,
  studyReminder: true,
  followers: true,
  leaderboard: true,
  dailyRoom: true,
};

/** The switch that decides about a type of notification. Types without one always arrive, as an accepted request. */
const SWITCHES: [start: string, preference: keyof NotificationPreferences][] = [
  ['calendar.', 'calendarReminder'],
  ['study.reminder', 'studyReminder'],
  ['follow.new', 'followers'],
  ['follow.request', 'followers'],
  ['leaderboard.', 'leaderboard'],
  ['room.daily-open', 'dailyRoom'],
];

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

export async function wants(sql: Query, userId: string, type: string): Promise<boolean> {
  const preference = SWITCHES.find(([start]) => type.startsWith(start))?.[1];
  return !preference || (await notificationPreferencesOf(sql, userId))[preference];
}
