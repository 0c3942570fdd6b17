import { expect, test } from 'vitest';
import type { RoomMemberPage, RoomSummary } from '#contract/rooms';
import type { Period } from '../study/standings';
import { changeStudy } from '../study/ledger';
import { startServer } from '../test/server';
import { listMostStudied } from './study-time';

/** The second day of a Jalali month, in the middle of a week. */
const now = new Date('2026-04-22T20:00:00+03:30');
const firstDays: Record<Period, string> = { week: '2026-04-18', month: '2026-04-21', all: '2000-01-01' };

test('the boards of rooms agree with a recount after many have studied there at once, and lose who goes', async () => {
  const { signUp, sql } = await startServer(undefined, () => now);
  const students = await Promise.all(Array.from({ length: 6 }, () => signUp()));
  const rooms = await Promise.all(
    students.slice(0, 4).map(async (host, i) => {
      const room = {
        title: `اتاق ${i}`,
        capacity: 10,
        isPublic: i > 0,
        voiceEnabled: false,
        pttEnabled: false,
      };
      return (await host.post<RoomSummary>('/rooms', room)).data!.id;
    }),
  );

  /** Two hours in a room, from a full hour on. */
  const studyIn = (roomId: string, userId: string, date: string, hour: number) =>
    changeStudy(sql, userId, now, async tx => {
      const startedAt = new Date(`${date}T${String(hour).padStart(2, '0')}:00:00+03:30`);
      const studiedUntil = new Date(startedAt.getTime() + 7200_000);
      const [{ id: sessionId }] = await tx<[{ id: string }]>`
        insert into study.sessions ${tx({ userId, startedAt, studiedUntil, durationSeconds: 7200 })} returning id`;
      await tx`insert into rooms.sessions ${tx({ sessionId, roomId })}`;
      return { days: [date], result: undefined };
    });
  await Promise.all(
    students.map(async (student, place) => {
      for (let step = 0; step < 8; step++) {
        const date = ['2026-04-17', '2026-04-20', '2026-04-21', '2026-04-22'][step % 4]!;
        const hour = 6 + step;
        // Each goes through the rooms in another order.
        const room = (place % 2 ? step : 8 - step) + place;
        await studyIn(rooms[room % rooms.length]!, student.id, date, hour);
        // What a timer has measured meanwhile takes time from the room. Half of it is deleted again.
        const startedAt = new Date(`${date}T${String(hour + 1).padStart(2, '0')}:00:00+03:30`);
        const durationMinutes = 10 + 5 * place;
        const endedAt = new Date(startedAt.getTime() + durationMinutes * 60_000);
        const activity = { activityType: 'learning', date, startedAt, endedAt, durationMinutes, source: 1 };
        const { data } = await student.post<{ id: string }>('/study/activities', activity);
        if (step > 4) await student.delete(`/study/activities/${data!.id}`);
      }
    }),
  );

  const boardsAgree = async (open: string[]) => {
    for (const [period, firstDay] of Object.entries(firstDays) as [Period, string][]) {
      const recounted = await sql`
        select room_id, sum(seconds - unearned) / 60 as minutes from study.ledger join rooms.sessions on session_id = entry_id
        where day >= ${firstDay} and room_id = any (${open}) group by room_id order by minutes desc, room_id`;
      const board = await listMostStudied(sql, { period, limit: 10 }, now);
      expect(board.map(({ roomId, minutes }) => ({ roomId, minutes }))).toEqual([...recounted]);
      expect(board).toHaveLength(open.length);
    }
  };
  const [, second, third, fourth] = rooms as [string, string, string, string]; // the first is private
  await boardsAgree([second, third, fourth]);
  await students[2]!.delete(`/rooms/${third}`);
  await boardsAgree([second, fourth]);
  await sql`delete from identity.users where id = ${students[5]!.id}`;
  await boardsAgree([second, fourth]);
});

test('of a timer left running a room gets as much as earns XP, and the student all of it', async () => {
  const { signUp, sql } = await startServer(undefined, () => now);
  const sara = await signUp();
  const settings = { capacity: 10, isPublic: true, voiceEnabled: false, pttEnabled: false };
  const { data: room } = await sara.post<RoomSummary>('/rooms', { ...settings, title: 'اتاق' });
  const roomId = room!.id;
  const study = (date: string, hours: number) =>
    changeStudy(sql, sara.id, now, async tx => {
      const startedAt = new Date(`${date}T00:00:00+03:30`);
      const studiedUntil = new Date(startedAt.getTime() + hours * 3600_000);
      const session = { userId: sara.id, startedAt, studiedUntil, durationSeconds: hours * 3600 };
      const [{ id: sessionId }] = await tx<[{ id: string }]>`
        insert into study.sessions ${tx(session)} returning id`;
      await tx`insert into rooms.sessions ${tx({ sessionId, roomId })}`;
      return { days: [date], result: sessionId };
    });
  const minutes = async () => {
    const [board] = await listMostStudied(sql, { period: 'month', limit: 10 }, now);
    const { data } = await sara.get<RoomMemberPage>(`/rooms/${roomId}/members`);
    return { board: board?.minutes, own: data!.items[0]!.studyMinutes };
  };
  await study('2026-04-22', 2);
  expect(await minutes()).toEqual({ board: 120, own: 120 });
  const long = await study('2026-04-21', 20);
  expect(await minutes()).toEqual({ board: 18 * 60, own: 22 * 60 });
  await changeStudy(sql, sara.id, now, async tx => {
    await tx`update study.sessions set studied_until = started_at + interval '1 hour' where id = ${long}`;
    return { days: ['2026-04-21'], result: undefined };
  });
  expect(await minutes()).toEqual({ board: 180, own: 180 });
});
