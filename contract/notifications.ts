import * as z from 'zod';

export const NotificationQuery = z.object({ limit: z.coerce.number().int().min(1).max(100).default(30) });

export const NotificationAddress = z.object({ id: z.uuid() });

/** Something that happened and concerns one user. */
export interface NotificationItem {
  id: string;
  /** Area, then event: `follow.new`. */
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
  notification(event: PushedNotification): void;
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
