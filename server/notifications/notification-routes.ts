/*
 * Puts a user's notification list and unread count behind HTTP, and registers the push routes on
 * the same `api`. The queries are narrowed by the `userId` that `serve` hands over, not by
 * anything in the path or query.
 */
import { NotificationAddress, type NotificationEndpoints, NotificationQuery } from '#contract/notifications';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { Context } from '../subsystem';
import { listNotifications, markAllRead, markRead, removeNotification } from './notifications';
import { countUnread } from './notify';
import { pushRoutes } from './push/push-routes';

export function notificationRoutes(api: Api, context: Context) {
  const { sql } = context;
  pushRoutes(api, context);
  const serve = endpoints<NotificationEndpoints>(api);

  serve('GET /notifications', { query: NotificationQuery }, ({ userId, query }) =>
    listNotifications(sql, userId, query.limit),
  );

  serve('GET /notifications/unread-count', {}, ({ userId }) => countUnread(sql, userId));

  serve('PUT /notifications/read-all', {}, ({ userId }) => markAllRead(sql, userId));

  // An id that belongs to somebody else matches no row: nothing changes, and the caller gets their
  // own unread count.
  serve('PUT /notifications/:id/read', { params: NotificationAddress }, ({ userId, params }) =>
    markRead(sql, { userId, id: params.id }),
  );

  serve('DELETE /notifications/:id', { params: NotificationAddress }, ({ userId, params }) =>
    removeNotification(sql, { userId, id: params.id }),
  );
}
