/*
 * Checks push delivery against push services that the tests run themselves. `notify` only
 * schedules a push, so `runDueJobs` has to follow before a test looks at what arrived. The last
 * two tests call `postOutside` directly, without an app server in between.
 */
import { type AddressInfo, createServer } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { NotificationItem, NotificationType, PushedNotification } from '#contract/notifications';
import type { NotificationPreferences } from '#contract/settings';
import { startPushService } from '../../test/push-service';
import { startServer } from '../../test/server';
import { notify } from '../notify';
import { postOutside } from './post-outside';

const subscribe = '/notifications/push/subscribe';

test('a notification reaches the device that its user has now, encrypted for it', async () => {
  const push = await startPushService();
  onTestFinished(push.close);
  const { signUp, sql, runDueJobs } = await startServer(undefined, undefined, true);
  const [sara, reza] = [await signUp(), await signUp()];
  const tell = async () => {
    await notify(sql, sara.id, { type: 'level.up', title: 'سطح تازه', actionUrl: '/profile' });
    await runDueJobs();
  };

  expect(await sara.post(subscribe, push.subscription)).toMatchObject({ success: true });
  await tell();
  expect(push.read()).toMatchObject([{ notification: { title: 'سطح تازه', data: { url: '/profile' } } }]);
  // The path is plain ASCII, so it would show up in the raw bytes if the message went out
  // unencrypted.
  expect(push.received[0]!.toString('latin1')).not.toContain('profile');

  // The known token moves to Reza. Sara's next notification finds no device and schedules no push,
  // so the count stays at 1.
  await reza.post(subscribe, push.subscription);
  await tell();
  expect(push.received).toHaveLength(1);
});

test('a switched-off kind of news comes in no way, and all others in every way', async () => {
  const kinds: [keyof NotificationPreferences, type: NotificationType][] = [
    ['calendarReminder', 'calendar.reminder'],
    ['studyReminder', 'study.reminder'],
    ['followers', 'follow.request'],
    ['leaderboard', 'leaderboard.rank'],
    ['dailyRoom', 'room.daily-open'],
  ];
  const push = await startPushService();
  onTestFinished(push.close);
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
    // `level.up` has no switch, so it arrives whichever kind is off. It is sent last, so once the
    // hub has it the earlier ones have had their turn.
    await notify(sql, sara.id, { type: 'level.up', title: 'last' });
    await runDueJobs();
    await vi.waitFor(() => expect(heard).toContain('last'));
    // With `followers` off this is the four other keys and then `last`. The hub must keep that
    // order, the list gives it newest first, and the pushes are compared sorted, so their order is
    // free.
    const wanted = [...kinds.map(([key]) => key).filter(key => key !== off), 'last'];
    expect(heard).toEqual(wanted);
    const { data } = await sara.get<NotificationItem[]>('/notifications');
    expect(data!.map(({ title }) => title).reverse()).toEqual(wanted);
    const pushed = push.read().map(({ notification }) => notification.title);
    expect(pushed.sort()).toEqual([...wanted].sort());
    await hub.stop();
  }
});

test('a device that is gone is forgotten, and one may be signed off by its token alone', async () => {
  const push = await startPushService();
  onTestFinished(push.close);
  const { signUp, sql, runDueJobs, send } = await startServer(undefined, undefined, true);
  const sara = await signUp();
  const devices = () => sql`select from notifications.devices`.then(({ length }) => length);
  await sara.post(subscribe, push.subscription);
  // On 410 `send` returns false, and `run` then deletes the device's row.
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

test('a push service that lets its answer trickle is left after a while, and then for a while', async () => {
  // The time limit runs out once the service has been asked, not after ten seconds. `asked` is
  // read when the signal is made, so the loop has to renew it before each call.
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    const limit = new AbortController();
    void asked.then(() => limit.abort());
    return limit.signal;
  });
  onTestFinished(() => timeout.mockRestore());
  let hear = () => {};
  let asked = new Promise<void>(done => (hear = done));
  let calls = 0;
  const service = createServer(socket => {
    socket.on('error', () => {});
    socket.once('data', () => {
      calls++;
      // The headers are never finished, so `postOutside` sees no response and its count of misses
      // is not cleared.
      socket.write('HTTP/1.1 201 Created\r\nx-slow: ');
      hear();
    });
  });
  await new Promise<void>(done => service.listen(0, '127.0.0.1', done));
  onTestFinished(() => void service.close());
  const endpoint = `http://127.0.0.1:${(service.address() as AddressInfo).port}/a`;
  for (let i = 0; i < 3; i++) {
    asked = new Promise<void>(done => (hear = done));
    await expect(postOutside({ endpoint, headers: {}, body: null }, true)).rejects.toThrow('did not answer.');
  }
  // Three misses reach `MAX_MISSES`, so the fourth call is refused before a connection is made,
  // and `calls` stays at 3.
  await expect(postOutside({ endpoint, headers: {}, body: null }, true)).rejects.toThrow('lately');
  expect(calls).toBe(3);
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
