import type { PushRemovalRequest, PushSubscriptionRequest } from '#contract/push';
import type { Query, Sql } from '../../core/database';

/** How many of a user's devices get messages: those that were used last. */
const MAX_DEVICES = 10;

/** A device that is known already belongs to this user from now on. */
export async function keepDevice(sql: Sql, userId: string, request: PushSubscriptionRequest) {
  const { transport, token, p256dh = null, auth = null, platform, deviceLabel: label } = request;
  const { userAgent = null, appVersion } = request;
  const device = { userId, p256dh, auth, platform, label, userAgent, appVersion };
  await sql.begin(async tx => {
    await tx`
      insert into notifications.devices ${tx({ transport, token, ...device })}
      on conflict (transport, md5(token)) do update set ${tx(device)}, renewed_at = now()`;
    await tx`
      delete from notifications.devices where user_id = ${userId} and id in (
        select id from notifications.devices where user_id = ${userId} order by renewed_at desc offset ${MAX_DEVICES})`;
  });
}

export async function dropDevice(sql: Query, { transport, token }: PushRemovalRequest) {
  await sql`
    delete from notifications.devices
    where transport = ${transport} and md5(token) = md5(${token}) and token = ${token}`;
}
