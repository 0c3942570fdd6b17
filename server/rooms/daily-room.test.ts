/*
 * Drives a started server from the outside, over its routes and the study-room hub, and checks
 * when the daily room opens, whom it tells and what the feature switches shut. The first two tests
 * own the clock: they move it, run the due jobs, and only then ask what changed. The last one only
 * flips switches. Steps within a test build on each other, since memberships, the ban and the
 * switches stay as earlier steps left them.
 */
import { expect, test } from 'vitest';
import type { DailyRoomStatus, RoomCursorPage, RoomDetail } from '#contract/rooms';
import type { NotificationItem } from '#contract/notifications';
import { startServer } from '../test/server';

const setFeature = (address: string, name: string, enabled: boolean) =>
  fetch(`${address}/api/controls/feature`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ name, enabled }),
  });

test('the daily room opens at eight, tells its latest guests, and closes at night', async () => {
  let now = new Date('2026-03-10T04:20Z'); // 7:50 in Tehran
  // The server reads the time through this closure, so assigning to now moves its clock.
  const { signUp, sql, runDueJobs } = await startServer(undefined, () => now);
  const [sara, omid, banned] = [await signUp(), await signUp(), await signUp()];
  const status = async () => (await sara.get<DailyRoomStatus>('/rooms/daily/status')).data!;
  const news = async (student = sara) =>
    (await student.get<NotificationItem[]>('/notifications')).data!.map(({ type }) => type);
  const at = async (time: string) => {
    now = new Date(time);
    await runDueJobs();
  };
  // 7:55 in Tehran, before any opening: there is no daily row yet, hence the nulls.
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

  // 8:01, one minute after opening.
  await at('2026-03-10T04:31Z');
  const { roomId, isOpen } = await status();
  expect(isOpen).toBe(true);
  expect((await sara.post('/rooms/daily/join', {})).success).toBe(true);
  await sara.post('/rooms/daily/leave', {});
  // Leaving the daily room keeps the membership, unlike leaveRoom.
  expect((await sara.get<RoomDetail>(`/rooms/${roomId}`)).data).toMatchObject({
    isMember: true,
    memberTotal: 1,
  });
  // The room opened before anybody had a membership, so there was no guest to tell.
  expect(await news()).toEqual([]);
  await banned.post('/rooms/daily/join', {});
  // Written straight to the table, the ban leaves the membership and its recent last_seen_at in
  // place. Only the ban condition in the guest query then keeps this user from the news.
  await sql`insert into rooms.bans values (${roomId}, ${banned.id}, null, null, ${now})`;

  // 2:01 at night, just past the 18 hours that began at eight.
  await at('2026-03-10T22:31Z');
  expect(await status()).toMatchObject({ roomId, isOpen: false });
  expect((await sara.get(`/rooms/${roomId}`)).status).toBe(404);
  await at('2026-03-11T04:31Z');
  expect([await news(), await news(banned)]).toEqual([['room.daily-open'], []]);
  // Reopening reuses the row but ends the old memberships.
  expect((await omid.get(`/rooms/${roomId}`)).data).toMatchObject({ memberTotal: 0 });
});

test('while it is switched off, the daily room is closed to everybody', async () => {
  let now = new Date('2026-03-10T10:00Z');
  const { signUp, runDueJobs, address } = await startServer(undefined, () => now, true);
  const sara = await signUp();
  // The switch reaches the room only when the job runs, on the next full minute, so the clock
  // moves 60 seconds first. It is 13:30 in Tehran, within opening hours, which leaves the switch
  // to decide.
  const turn = async (isOn: boolean) => {
    await setFeature(address, 'dailyRoom', isOn);
    now = new Date(now.getTime() + 60_000);
    await runDueJobs();
  };
  const titles = async () =>
    (await sara.get<RoomCursorPage>('/rooms/v2')).data!.items.map(({ title }) => title);
  await turn(false);
  expect(await titles()).toEqual([]);
  await turn(true);
  expect(await titles()).toEqual(['اتاق روزانه']);
  const { roomId } = (await sara.get<DailyRoomStatus>('/rooms/daily/status')).data!;

  await turn(false);
  expect(await titles()).toEqual([]);
  expect((await sara.post(`/rooms/${roomId}/join`, {})).errorCode).toBe('Room.Closed');
  const hub = sara.hub('study-room');
  await hub.start();
  await expect(hub.invoke('JoinRoom', roomId)).rejects.toThrow('بسته');
  await hub.stop();
});

test('what the operator switches off is refused', async () => {
  const { signUp, address } = await startServer(undefined, undefined, true);
  const sara = await signUp();
  await setFeature(address, 'dailyRoom', false);
  expect((await sara.get('/rooms/daily/status')).status).toBe(403);
  await setFeature(address, 'rooms.search', false);
  // Only a query with a search text depends on this switch; the plain list still answers.
  expect((await sara.get('/rooms/v2?q=abc')).status).toBe(403);
  expect((await sara.get('/rooms/v2')).status).toBe(200);
  await setFeature(address, 'rooms.v2', false);
  expect((await sara.get('/rooms/v2')).status).toBe(403);
  await setFeature(address, 'studyRooms', false);
  expect((await sara.get('/rooms')).status).toBe(403);
  const hub = sara.hub('study-room');
  await hub.start();
  // No room has this random id, so the expected text must come from the switch, not from a room
  // that was found closed.
  await expect(hub.invoke('JoinRoom', crypto.randomUUID())).rejects.toThrow('خاموش');
});
