import { createDecipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { NotificationItem, PushedNotification } from '#contract/notifications';
import type { PushSubscriptionRequest } from '#contract/push';
import type { NotificationPreferences } from '#contract/settings';
import { startServer } from '../../test/server';
import { notify } from '../notify';
import { postOutside } from './post-outside';

/** A browser's push service, with the keys of one subscription. */
async function startPushService() {
  const keys = createECDH('prime256v1');
  const publicKey = keys.generateKeys();
  const auth = randomBytes(16);
  const received: Buffer[] = [];
  const answers: number[] = [];
  const service = createServer((request, response) => {
    const parts: Buffer[] = [];
    request.on('data', (part: Buffer) => parts.push(part));
    request.on('end', () => {
      received.push(Buffer.concat(parts));
      response.writeHead(answers.shift() ?? 201).end();
    });
  });
  await new Promise<void>(done => service.listen(0, '127.0.0.1', done));
  onTestFinished(() => void service.close());
  const { port } = service.address() as AddressInfo;
  const subscription: PushSubscriptionRequest = {
    transport: 'webpush',
    token: `http://127.0.0.1:${port}/device`,
    p256dh: publicKey.toString('base64url'),
    auth: auth.toString('base64url'),
    platform: 'web',
    deviceLabel: 'کروم روی لینوکس',
    appVersion: '1.0.0',
  };
  /** RFC 8291. */
  const decrypt = (message: Buffer) => {
    const salt = message.subarray(0, 16);
    const sender = message.subarray(21, 21 + message[20]!);
    const sealed = message.subarray(21 + message[20]!);
    const info = Buffer.concat([Buffer.from('WebPush: info\0'), publicKey, sender]);
    const secret = Buffer.from(hkdfSync('sha256', keys.computeSecret(sender), auth, info, 32));
    const derive = (name: string, length: number) =>
      Buffer.from(hkdfSync('sha256', secret, salt, `Content-Encoding: ${name}\0`, length));
    const cipher = createDecipheriv('aes-128-gcm', derive('aes128gcm', 16), derive('nonce', 12));
    cipher.setAuthTag(sealed.subarray(-16));
    const text = Buffer.concat([cipher.update(sealed.subarray(0, -16)), cipher.final()]).toString();
    return JSON.parse(text.slice(0, text.lastIndexOf('}') + 1)) as { notification: object };
  };
  return { subscription, received, answers, read: () => received.map(decrypt) };
}

const subscribe = '/notifications/push/subscribe';

test('a notification reaches the device that its user has now, encrypted for it', async () => {
  const push = await startPushService();
  const { signUp, sql, runDueJobs } = await startServer(undefined, undefined, true);
  const [sara, reza] = [await signUp(), await signUp()];
  const tell = async () => {
    await notify(sql, sara.id, { type: 'level.up', title: 'سطح تازه', actionUrl: '/profile' });
    await runDueJobs();
  };

  expect(await sara.post(subscribe, push.subscription)).toMatchObject({ success: true });
  await tell();
  expect(push.read()).toMatchObject([{ notification: { title: 'سطح تازه', data: { url: '/profile' } } }]);
  expect(push.received[0]!.toString('latin1')).not.toContain('profile');

  await reza.post(subscribe, push.subscription);
  await tell();
  expect(push.received).toHaveLength(1);
});

test('a switched-off kind of news comes in no way, and all others in every way', async () => {
  const kinds: [keyof NotificationPreferences, type: string][] = [
    ['calendarReminder', 'calendar.reminder'],
    ['studyReminder', 'study.reminder'],
    ['followers', 'follow.request'],
    ['leaderboard', 'leaderboard.rank'],
    ['dailyRoom', 'room.daily-open'],
  ];
  const push = await startPushService();
  const { signUp, sql, runDueJobs } = await startServer(undefined, undefined, true);
  for (const [off] of kinds) {
    const sara = await signUp();
    await sara.post(subscribe, push.subscription);
    const preferences = Object.fromEntries(kinds.map(([key]) => [key, key !== off]));
    await sara.put('/identity/preferences/notifications', preferences);
    const heard: string[] = [];
    const hub = sara.hub('notifications');
    hub.on('notification', ({ title }: PushedNotification) => heard.push(title));
    await hub.start();
    push.received.length = 0;

    for (const [key, type] of kinds) await notify(sql, sara.id, { type, title: key });
    await notify(sql, sara.id, { type: 'level.up', title: 'last' });
    await runDueJobs();
    await vi.waitFor(() => expect(heard).toContain('last'));
    const wanted = [...kinds.map(([key]) => key).filter(key => key !== off), 'last'];
    expect(heard).toEqual(wanted);
    const { data } = await sara.get<NotificationItem[]>('/notifications');
    expect(data!.map(({ title }) => title).reverse()).toEqual(wanted);
    const pushed = push.read().map(({ notification }) => (notification as { title: string }).title);
    expect(pushed.sort()).toEqual([...wanted].sort());
    await hub.stop();
  }
});

test('a device that is gone is forgotten, and one may be signed off by its token alone', async () => {
  const push = await startPushService();
  const { signUp, sql, runDueJobs, send } = await startServer(undefined, undefined, true);
  const sara = await signUp();
  const devices = () => sql`select from notifications.devices`.then(({ length }) => length);
  await sara.post(subscribe, push.subscription);
  push.answers.push(410);
  await notify(sql, sara.id, { type: 'level.up', title: 'سطح تازه' });
  await runDueJobs();
  expect(await devices()).toBe(0);

  await sara.post(subscribe, push.subscription);
  const { transport, token } = push.subscription;
  await send('DELETE', subscribe, { body: { transport, token: token + 'x' } });
  expect(await devices()).toBe(1);
  await send('DELETE', subscribe, { body: { transport, token } });
  expect(await devices()).toBe(0);
});

test.each([
  'http://push.example/a',
  'https://127.0.0.1/a',
  'https://[::1]/a',
  'https://[::ffff:10.0.0.1]/a',
  'https://2130706433/a',
  'https://localhost/a',
])('calls nobody at %s', async endpoint => {
  await expect(postOutside({ endpoint, headers: {}, body: null })).rejects.toThrow(
    'no address on the open internet',
  );
});
