/*
 * Hands out the public key that browsers subscribe with, and stores or deletes the devices that
 * `pushToDevices` later looks up.
 */
import { type PushEndpoints, PushRemovalRequest, PushSubscriptionRequest } from '#contract/push';
import type { Api } from '../../core/api';
import { endpoints } from '../../core/endpoints';
import type { Context } from '../../subsystem';
import { dropDevice, keepDevice } from './devices';

export function pushRoutes(api: Api, { sql, pushKeys }: Context) {
  const serve = endpoints<PushEndpoints>(api);
  serve('GET /notifications/push/vapid-key', {}, async () => ({
    enabled: true,
    publicKey: pushKeys.publicKey,
    transports: ['webpush'],
  }));
  serve('POST /notifications/push/subscribe', { body: PushSubscriptionRequest }, ({ userId, body }) =>
    keepDevice(sql, userId, body),
  );
  // No `userId` is needed: the transport and the exact token pick the row, so a caller who is not
  // signed in can do this.
  serve(
    'DELETE /notifications/push/subscribe',
    { config: { open: true }, body: PushRemovalRequest },
    ({ body }) => dropDevice(sql, body),
  );
}
