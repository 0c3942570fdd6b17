import { expect, test } from 'vitest';
import type { DailyRoomStatus, RoomDetail } from '#contract/rooms';
import type { NotificationItem } from '#contract/notifications';
import { startServer } from '../test/server';

test('the daily room opens at eight, tells its latest guests, and closes at night', async () => {
  let now = new Date('2026-03-10T04:20Z'); // 7:50 in Tehran
  const { signUp, runDueJobs } = await startServer(undefined, () => now);
  const [sara, omid] = [await signUp(), await signUp()];
  const status = async () => (await sara.get<DailyRoomStatus>('/rooms/daily/status')).data!;
  const news = async () =>
    (await sara.get<NotificationItem[]>('/notifications')).data!.map(({ type }) => type);
  const at = async (time: string) => {
    now = new Date(time);
    await runDueJobs();
  };
  await at('2026-03-10T04:25Z');
  expect(await status()).toEqual({
    roomId: null,
    roomTitle: null,
    isOpen: false,
    participantCount: 0,
    openTime: '08:00',
  });
  expect(await sara.post('/rooms/daily/join', {})).toMatchObject({
    status: 409,
    errorCode: 'Room.DailyClosed',
  });

  await at('2026-03-10T04:31Z');
  const { roomId, isOpen } = await status();
  expect(isOpen).toBe(true);
  expect((await sara.post('/rooms/daily/join', {})).success).toBe(true);
  await sara.post('/rooms/daily/leave', {});
  expect((await sara.get<RoomDetail>(`/rooms/${roomId}`)).data).toMatchObject({
    isMember: true,
    memberTotal: 1,
  });
  expect(await news()).toEqual([]);

  await at('2026-03-10T22:31Z');
  expect(await status()).toMatchObject({ roomId, isOpen: false });
  expect((await sara.get(`/rooms/${roomId}`)).status).toBe(404);
  await at('2026-03-11T04:31Z');
  expect(await news()).toEqual(['room.daily-open']);
  expect((await omid.get(`/rooms/${roomId}`)).data).toMatchObject({ memberTotal: 0 });
});

test('what the operator switches off is refused', async () => {
  const { signUp, address } = await startServer(undefined, undefined, true);
  const sara = await signUp();
  const setFeature = (name: string, enabled: boolean) =>
    fetch(`${address}/api/controls/feature`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ name, enabled }),
    });
  await setFeature('dailyRoom', false);
  expect((await sara.get('/rooms/daily/status')).status).toBe(403);
  await setFeature('rooms.search', false);
  expect((await sara.get('/rooms/v2?q=abc')).status).toBe(403);
  expect((await sara.get('/rooms/v2')).status).toBe(200);
  await setFeature('rooms.v2', false);
  expect((await sara.get('/rooms/v2')).status).toBe(403);
  await setFeature('studyRooms', false);
  expect((await sara.get('/rooms')).status).toBe(403);
  const hub = sara.hub('study-room');
  await hub.start();
  await expect(hub.invoke('JoinRoom', crypto.randomUUID())).rejects.toThrow('خاموش');
});
