/*
 * Sends a notification to the user behind a phone number: the number becomes a user id, and the
 * other body fields go to `notify`.
 */
import { NewNotification } from '#contract/controls';
import type { Api } from '../core/api';
import type { Context } from '../subsystem';
import { userIdOf } from '../identity/identity-controls';
import { notify } from './notify';

export function notificationControls(api: Api, { sql }: Context) {
  api.post('/notify', { schema: { body: NewNotification } }, async ({ body: { phone, ...notification } }) =>
    notify(sql, await userIdOf(sql, phone), notification),
  );
}
