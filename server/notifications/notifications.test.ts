import { expect, test, vi } from 'vitest';
import type { NotificationItem, NotificationType, PushedNotification } from '#contract/notifications';
import { giveXp } from '../study/ledger';
import { createDatabase, startServer } from '../test/server';
import { saveNotificationPreferences } from './notification-preferences';
import { notify } from './notify';

const follow = { type: 'follow.new', title: 'دنبال‌کننده‌ی تازه', actionUrl: '/users/1' } as const;

test('a notification reaches every device, through any process, and stays', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const sara = await first.signUp();
  const heard = vi.fn<(event: PushedNotification) => void>();
  const tabs = [sara, sara, second.on(sara)].map(device => device.hub('notifications'));
  for (const tab of tabs) {
    tab.on('notification', heard);
    await tab.start();
  }

  await notify(first.sql, sara.id, follow);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(3));
  expect(heard.mock.calls[2]![0]).toMatchObject({ ...follow, body: '', isRead: false, unreadCount: 1 });

  const third = (await startServer(database)).on(sara);
  expect(await third.get('/notifications?limit=30')).toMatchObject({ data: [follow] });
  for (const tab of tabs) await tab.stop();
});

test('the user reads and removes only their own', async () => {
  const { signUp, sql } = await startServer();
  const [sara, reza] = [await signUp(), await signUp()];
  for (const title of ['اول', 'دوم', 'سوم']) await notify(sql, sara.id, { type: 'level.up', title });

  const { data } = await sara.get<NotificationItem[]>('/notifications?limit=2');
  expect(data).toMatchObject([{ title: 'سوم' }, { title: 'دوم' }]);
  const [third, second] = data!;
  await reza.put(`/notifications/${third!.id}/read`, {});
  await reza.delete(`/notifications/${third!.id}`);
  expect(await sara.get('/notifications/unread-count')).toMatchObject({ data: 3 });

  expect(await sara.put(`/notifications/${third!.id}/read`, {})).toMatchObject({ data: 2 });
  expect(await sara.delete(`/notifications/${second!.id}`)).toMatchObject({ data: 1 });
  expect(await sara.put('/notifications/read-all', {})).toMatchObject({ success: true });
  expect(await sara.get('/notifications')).toMatchObject({
    data: [
      { title: 'سوم', isRead: true },
      { title: 'اول', isRead: true },
    ],
  });
});

test('the reminders of a new day take the place of those before', async () => {
  const { signUp, sql } = await startServer();
  const sara = await signUp();
  const tell = async (...types: NotificationType[]) => {
    for (const type of types) await notify(sql, sara.id, { type, title: type });
  };
  await tell('study.reminder', 'calendar.reminder', 'follow.new');
  await sql`update notifications.notifications set created_at = created_at - interval '23 hours'`;
  await tell('study.reminder', 'calendar.reminder', 'calendar.reminder', 'follow.new');
  const { data } = await sara.get<NotificationItem[]>('/notifications');
  const today = ['follow.new', 'calendar.reminder', 'calendar.reminder', 'study.reminder'];
  expect(data?.map(({ type }) => type)).toEqual([...today, 'follow.new']);
});

test('holds back the kinds that the user has switched off, and no others', async () => {
  const { signUp, sql } = await startServer();
  const sara = await signUp();
  const none = {
    calendarReminder: false,
    studyReminder: false,
    followers: false,
    leaderboard: false,
    dailyRoom: false,
  };
  await saveNotificationPreferences(sql, sara.id, { ...none, studyReminder: true });
  const held = ['follow.new', 'follow.request', 'room.daily-open', 'calendar.reminder'] as const;
  const types = [...held, 'study.reminder', 'follow.accepted', 'level.up'] as const;
  for (const type of types) await notify(sql, sara.id, { type, title: type });
  const { data } = await sara.get<NotificationItem[]>('/notifications');
  expect(data?.map(({ type }) => type)).toEqual(['level.up', 'follow.accepted', 'study.reminder']);
});

test('in the evening reminds, once, those who studied lately and not today', async () => {
  let time = new Date('2026-11-10T10:00:00+03:30');
  const database = await createDatabase();
  const { signUp, sql, runDueJobs } = await startServer(database, () => time);
  const other = await startServer(database, () => time);
  const [sara, reza, mina, omid] = [await signUp(), await signUp(), await signUp(), await signUp()];
  const lastDays = {
    [sara.id]: '2026-11-09',
    [reza.id]: '2026-11-10',
    [mina.id]: '2026-10-01',
    [omid.id]: '2026-11-09',
  };
  for (const [userId, lastDay] of Object.entries(lastDays)) {
    await sql`insert into study.totals ${sql({ userId, lastDay })}`;
  }
  await omid.post('/study/sessions/start', {});
  // More than are reminded in one go.
  const many = 250;
  await sql`
    with added as (
      insert into identity.users (phone, first_name, last_name)
      select n, 'سارا', 'کریمی' from generate_series(1, ${many}) n returning id
    )
    insert into study.totals (user_id, last_day) select id, '2026-11-09' from added`;

  const remindedAt = async (clock: string) => {
    time = new Date(`${clock}+03:30`);
    await Promise.all([runDueJobs(), other.runDueJobs()]);
    const counts = await sql<{ userId: string; count: number }[]>`
      select user_id, count(*) from notifications.notifications group by user_id`;
    expect(counts.every(({ count }) => count === 1)).toBe(true);
    return counts.map(({ userId }) => userId);
  };
  expect(await remindedAt('2026-11-10T19:59:59')).toEqual([]);
  const reminded = await remindedAt('2026-11-10T20:00:00');
  expect(reminded).toHaveLength(many + 1);
  expect(reminded).toContain(sara.id);
  expect(reminded).not.toContain(omid.id);
  await remindedAt('2026-11-10T21:59:59');

  // The evening was missed.
  await remindedAt('2026-11-12T09:00:00');
});

test('a new level is news, more XP on the same level is none', async () => {
  const { signUp, sql } = await startServer();
  const sara = await signUp();
  for (const reason of ['a', 'b']) await sql.begin(tx => giveXp(tx, sara.id, 50, reason, new Date()));
  expect(await sara.get('/notifications')).toMatchObject({ data: [{ type: 'level.up' }] });
});
