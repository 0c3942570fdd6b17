import type { NotificationItem } from '#contract/notifications';
import type { Query } from '../core/database';
import type { OwnedId } from '../core/owned-id';
import { countUnread } from './notify';

/** The newest first. */
export function listNotifications(sql: Query, userId: string, limit: number) {
  return sql<NotificationItem[]>`
    select id, type, title, body, is_read, created_at, action_url from notifications.notifications
    where user_id = ${userId} order by created_at desc, id limit ${limit}`;
}

// Each returns how many are unread now. What is gone already may be marked and removed again.

export async function markRead(sql: Query, { userId, id }: OwnedId): Promise<number> {
  await sql`update notifications.notifications set is_read = true where id = ${id} and user_id = ${userId}`;
  return countUnread(sql, userId);
}

export async function markAllRead(sql: Query, userId: string): Promise<number> {
  await sql`
    update notifications.notifications set is_read = true where user_id = ${userId} and not is_read`;
  return countUnread(sql, userId);
}

export async function removeNotification(sql: Query, { userId, id }: OwnedId): Promise<number> {
  await sql`delete from notifications.notifications where id = ${id} and user_id = ${userId}`;
  return countUnread(sql, userId);
}
