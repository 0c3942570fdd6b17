import type { NotificationEvents, NotificationItem, NotificationType } from '#contract/notifications';
import type { Query } from '../core/database';
import { publisher } from '../core/events';
import { pushToDevices } from './push/send-push';
import { wants } from './notification-preferences';

export interface NotificationContent {
  /** It decides the icon, and which of the user's switches holds it back. */
  type: NotificationType;
  title: string;
  body?: string | undefined;
  /** The address inside the app that a tap opens. */
  actionUrl?: string | null | undefined;
  /** For what another user can do again and again: their id. The same type of news from them is told once a day. */
  onceADayFrom?: string;
}

/** How many a user keeps. The oldest make room. */
const MAX_NOTIFICATIONS = 300;

/** What is told day after day and means little by the next one: there the newest takes the place of those before. */
const DAILY = ['study.reminder', 'calendar.reminder', 'room.daily-open', 'leaderboard.rank'];

const publish = publisher<NotificationEvents>('notifications');

/**
 * Tells a user about something, now and in the list, unless the user does not want to hear of its kind.
 * Inside a transaction it is told when that commits.
 */
export async function notify(
  sql: Query,
  userId: string,
  { type, title, body = '', actionUrl = null, onceADayFrom }: NotificationContent,
) {
  if (!(await wants(sql, userId, type))) return;
  if (onceADayFrom && !(await isFirstToday(sql, { userId, fromId: onceADayFrom, type }))) return;
  const [item] = await sql<[NotificationItem]>`
    insert into notifications.notifications ${sql({ userId, type, title, body, actionUrl })}
    returning id, type, title, body, is_read, created_at, action_url`;
  await sql`
    delete from notifications.notifications where user_id = ${userId} and (
      created_at <= (
        select created_at from notifications.notifications where user_id = ${userId}
        order by created_at desc offset ${MAX_NOTIFICATIONS} limit 1)
      or ${DAILY.includes(type)} and type = ${type} and created_at < now() - interval '12 hours')`;
  const unreadCount = await countUnread(sql, userId);
  await publish(sql, userId, 'notification', { ...item, unreadCount });
  await pushToDevices(sql, userId, item);
}

async function isFirstToday(
  sql: Query,
  told: { userId: string; fromId: string; type: string },
): Promise<boolean> {
  await sql`delete from notifications.told where user_id = ${told.userId} and told_at < now() - interval '1 day'`;
  const { count } = await sql`
    insert into notifications.told ${sql(told)} on conflict do nothing`;
  return count > 0;
}

export async function countUnread(sql: Query, userId: string): Promise<number> {
  const [{ count }] = await sql<[{ count: number }]>`
    select count(*) from notifications.notifications where user_id = ${userId} and not is_read`;
  return count;
}
