import { generateRequestDetails } from 'web-push';
import type { NotificationItem } from '#contract/notifications';
import type { Query } from '../../core/database';
import { scheduleJob, type JobHandler } from '../../core/jobs';
import type { Context } from '../../subsystem';
import { postOutside } from './post-outside';

const KIND = 'notifications.push';
const AT_ONCE = new Date(0);
const TTL = 24 * 3600; // older news waits in the app
/** A message holds about 4 kB, and Persian letters take two bytes. */
const LONGEST_BODY = 800;

type PushedItem = Pick<NotificationItem, 'id' | 'title' | 'body' | 'actionUrl'>;

interface Push {
  deviceId: string;
  userId: string;
  item: PushedItem;
}

/** Sends a notification to the user's browsers once this transaction has committed. */
export async function pushToDevices(sql: Query, userId: string, { id, title, body, actionUrl }: PushedItem) {
  const devices = await sql<{ id: string }[]>`
    select id from notifications.devices where user_id = ${userId} and transport = 'webpush'`;
  const item: PushedItem = { id, title, body, actionUrl };
  for (const { id: deviceId } of devices) {
    await scheduleJob(sql, KIND, `${id} ${deviceId}`, AT_ONCE, { deviceId, userId, item } satisfies Push);
  }
}

interface Device {
  token: string;
  p256dh: string;
  auth: string;
}

/** A device that its push service no longer knows is forgotten. */
export const sendPush = ({
  sql,
  pushKeys,
  webUrl,
  allowsLoopbackPush,
}: Context): JobHandler<Push, boolean> => ({
  async send({ payload: { deviceId, userId, item } }) {
    const [device] = await sql<Device[]>`
      select token, p256dh, auth from notifications.devices where id = ${deviceId} and user_id = ${userId}`;
    if (!device) return true; // signed out, or somebody else's now
    const { token: endpoint, ...keys } = device;
    const subject = webUrl.startsWith('https:') ? webUrl : 'mailto:operator@localhost';
    const message = generateRequestDetails({ endpoint, keys }, JSON.stringify(toMessage(item)), {
      TTL,
      vapidDetails: { subject, ...pushKeys },
    });
    const status = await postOutside(message, allowsLoopbackPush);
    if (status === 404 || status === 410) return false;
    if (status < 200 || status >= 300) throw new Error(`The push service answered ${status}.`);
    return true;
  },
  async run(tx, { payload }, isKnown) {
    if (!isKnown) await tx`delete from notifications.devices where id = ${payload.deviceId}`;
  },
});

/** In the form that the app's service worker shows. With a page open, that one goes to the address itself. */
function toMessage({ id, title, body, actionUrl }: PushedItem) {
  const url = actionUrl ?? '/home';
  return {
    notification: {
      title,
      body: Array.from(body).slice(0, LONGEST_BODY).join(''),
      icon: '/logo.png',
      badge: '/icons/icon-96.png',
      lang: 'fa',
      dir: 'rtl',
      tag: id,
      data: {
        notificationId: id,
        url,
        onActionClick: { default: { operation: 'focusLastFocusedOrOpen', url } },
      },
    },
  };
}
