import { NotificationAddress, NotificationQuery } from '#contract/notifications';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { listNotifications, markAllRead, markRead, removeNotification } from './notifications';
import { countUnread } from './notify';

export function notificationRoutes(api: Api, { sql }: Context) {
  api.get('/notifications', { schema: { querystring: NotificationQuery } }, ({ userId, query }) =>
    listNotifications(sql, userId, query.limit),
  );

  api.get('/notifications/unread-count', ({ userId }) => countUnread(sql, userId));

  api.put('/notifications/read-all', ({ userId }) => markAllRead(sql, userId));

  api.put('/notifications/:id/read', { schema: { params: NotificationAddress } }, ({ userId, params }) =>
    markRead(sql, userId, params.id),
  );

  api.delete('/notifications/:id', { schema: { params: NotificationAddress } }, ({ userId, params }) =>
    removeNotification(sql, userId, params.id),
  );
}
