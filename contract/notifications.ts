import * as z from 'zod';

export const NotificationQuery = z.object({ limit: z.coerce.number().int().min(1).max(100).default(30) });

export const NotificationAddress = z.object({ id: z.uuid() });

/** What there is to tell: area, then event. */
export const NotificationType = z.enum([
  'calendar.reminder',
  'challenge.accepted',
  'challenge.declined',
  'challenge.finished',
  'challenge.invite',
  'follow.accepted',
  'follow.new',
  'follow.request',
  'leaderboard.rank',
  'level.up',
  'room.daily-open',
  'study.reminder',
]);
export type NotificationType = z.infer<typeof NotificationType>;

/** Something that happened and concerns one user. */
export interface NotificationItem {
  id: string;
  /** A `NotificationType`, or one of another version. */
  type: string;
  title: string;
  body: string;
  isRead: boolean;
  createdAt: string;
  /** The address inside the app that a tap opens. */
  actionUrl: string | null;
}

/** A new notification, and how many are unread with it. */
export interface PushedNotification extends NotificationItem {
  unreadCount: number;
}

/** What the hub `notifications` says. */
export interface NotificationEvents {
  notification: [event: PushedNotification];
}

/** Whatever changes notifications answers how many are unread now. */
export interface NotificationEndpoints {
  /** The newest first. */
  'GET /notifications': { query: { limit?: number }; reply: NotificationItem[] };
  'GET /notifications/unread-count': { reply: number };
  'PUT /notifications/read-all': { reply: number };
  'PUT /notifications/:id/read': { reply: number };
  'DELETE /notifications/:id': { reply: number };
}
