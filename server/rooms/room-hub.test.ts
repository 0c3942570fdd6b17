/*
 * Runs the study-room hub against started servers and a database, with students who act over HTTP
 * and listen over SignalR. Typically a test makes a room, lets its listeners enter, changes
 * something by a request and waits for the event that should follow. Events come in their own
 * time, so a test that wants to prove silence first waits for something that must arrive, then
 * looks at what was written down. Where time matters, the test hands the server a clock of its
 * own, moves it by hand and has the due jobs run.
 */
import type { HubConnection } from '@microsoft/signalr';
import { randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import type {
  RoomDetail,
  RoomEditRequest,
  RoomHubEvents,
  RoomMemberPage,
  RoomSummary,
} from '#contract/rooms';
import type { StudySession } from '#contract/study';
import { countLocked, untilLocked } from '../test/locks';
import { createDatabase, startServer } from '../test/server';
import { listMostStudied } from './study-time';

type Server = Awaited<ReturnType<typeof startServer>>;
type Student = Awaited<ReturnType<Server['signUp']>>;

/**
 * An edit sends all of these fields, so tests spread this and replace just the one they are about.
 */
const settings: RoomEditRequest = {
  title: 'ریاضی',
  capacity: 10,
  isPublic: true,
  voiceEnabled: false,
  pttEnabled: false,
};
/**
 * An answer without data throws here, before a test goes on without a room.
 */
const newRoom = async (host: Student, changes = {}) =>
  (await host.post<RoomSummary>('/rooms', { ...settings, ...changes })).data!.id;

/** Connects and writes down all that the hub tells. */
async function listen(student: Student) {
  const hub = student.hub('study-room');
  const heard: unknown[][] = [];
  // An event that is not named here is never written down, so a check that it is absent would pass
  // without proving anything.
  const events: (keyof RoomHubEvents)[] = [
    'RoomPresenceUpdated',
    'NewInvitation',
    'MemberJoined',
    'MemberLeft',
    'RoomAccessDenied',
    'RoomClosed',
    'RoomChanged',
    'RoomQuickMessage',
  ];
  // The handlers are set before the start, so nothing sent right after connecting is lost. An
  // entry is the name followed by the arguments, such as 'MemberLeft', the room's id and the
  // user's id.
  for (const event of events) hub.on(event, (...args: unknown[]) => void heard.push([event, ...args]));
  await hub.start();
  // Searches all that was heard so far, also before this call. To wait for a repetition of an
  // equal event, empty the list first.
  const hears = (event: unknown[]) => vi.waitFor(() => expect(heard).toContainEqual(event));
  return Object.assign(hub, { heard, hears, names: () => heard.map(([name]) => name) });
}
/**
 * Settles when the server has finished the join, and rejects if access is refused.
 */
const enter = (hub: HubConnection, roomId: string) => hub.invoke('JoinRoom', roomId);

test('members of two processes see each other come, write and go; a visitor only watches', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const [sara, omid] = [await first.signUp('سارا'), await first.signUp('امید')];
  const id = await newRoom(sara);
  // Omid listens at the second server while Sara acts at the first, so what he hears of her has to
  // cross between processes.
  const [host, visitor] = [await listen(sara), await listen(second.on(omid))];
  await enter(host, id);
  await enter(visitor, id);
  // The count is 1 because a visitor has a connection but no membership to set online. It is sent
  // before JoinRoom answers, so there is no need to wait.
  expect(visitor.heard).toContainEqual(['RoomPresenceUpdated', id, 1]);
  await sara.post(`/rooms/${id}/messages`, { presetId: 'general.hello' });

  // Joining lets the connection that is open already take part.
  await omid.post(`/rooms/${id}/join`, {});
  const member = { userId: omid.id, fullName: 'امید کریمی', role: 'Member' };
  await host.hears(['MemberJoined', id, member]);
  await host.hears(['RoomPresenceUpdated', id, 2]);
  const { data: message } = await sara.post(`/rooms/${id}/messages`, { presetId: 'general.start' });
  await visitor.hears(['RoomQuickMessage', message]);
  // The greeting sent before he joined went to the chat group, which he was not in yet. The later
  // message has arrived, so an earlier one would be here too.
  expect(visitor.names().filter(name => name === 'RoomQuickMessage')).toHaveLength(1);

  // A second tab of the same person changes nothing.
  const tab = await listen(omid);
  // Each hub connection gets its own id, so Omid now has two rows among the room's connections.
  // Presence asks whether there is any row at all, so neither adding nor removing the second one
  // flips it.
  await enter(tab, id);
  await tab.stop();
  const online = async () => (await sara.get<RoomDetail>(`/rooms/${id}`)).data!.onlineCount;
  expect(await online()).toBe(2);
  await visitor.invoke('LeaveRoom', id);
  await host.hears(['MemberLeft', id, omid.id]);
  expect(await online()).toBe(1);
});

test('whoever is removed, banned or made a stranger hears nothing more, on any device', async () => {
  const { signUp } = await startServer();
  const [sara, omid, mina] = [await signUp(), await signUp(), await signUp()];
  const id = await newRoom(sara);
  await omid.post(`/rooms/${id}/join`, {});
  const [host, member, visitor] = [await listen(sara), await listen(omid), await listen(mina)];
  for (const hub of [host, member, visitor]) await enter(hub, id);

  // Mode 2 is the ban, as the reason in the next event shows.
  await sara.post(`/rooms/${id}/members/${omid.id}/moderate`, { mode: 2 });
  await member.hears(['RoomAccessDenied', id, 'banned']);
  await host.hears(['MemberLeft', id, omid.id]);
  // Turns out the visitor, who is no member, while the host keeps her access.
  await sara.put(`/rooms/${id}`, { ...settings, isPublic: false });
  await visitor.hears(['RoomAccessDenied', id, 'denied']);
  // Counted once both have heard their refusal, so that whatever comes later shows up as a
  // difference.
  const before = [member.heard.length, visitor.heard.length];
  await expect(enter(member, id)).rejects.toThrow('بسته');
  await expect(enter(visitor, id)).rejects.toThrow('پیدا نشد');
  const { data: message } = await sara.post(`/rooms/${id}/messages`, { presetId: 'general.hello' });
  // Once the host has the message it has been sent out, and the counts below can be compared.
  await host.hears(['RoomQuickMessage', message]);
  const another = await listen(sara);
  await enter(another, id);
  await another.invoke('LeaveRoom', id);
  // Both are told again, as their devices asked again: they may have been away when it happened.
  expect([member.heard.length, visitor.heard.length]).toEqual(before.map(count => count + 1));
  // A room that does not exist gets the same text and the same reason as the private one, so the
  // answer does not tell a stranger which it is.
  const none = crypto.randomUUID();
  await expect(enter(visitor, none)).rejects.toThrow('پیدا نشد');
  await visitor.hears(['RoomAccessDenied', none, 'denied']);

  await sara.delete(`/rooms/${id}`);
  await host.hears(['RoomClosed', id]);
});

test.each([
  ['', 0],
  [', though the clock was a year ahead when they were last heard', 365 * 86_400_000],
])('people whose server process died are gone after a while%s', async (_when, ahead) => {
  let now = Date.now();
  const { signUp, sql, runDueJobs } = await startServer(undefined, () => new Date(now));
  const [sara, omid] = [await signUp(), await signUp()];
  const id = await newRoom(sara);
  await omid.post(`/rooms/${id}/join`, {});
  const host = await listen(sara);
  await enter(host, id);
  // A connection row with no process behind it: nobody will send its heartbeat or delete it on
  // disconnecting.
  const ghost = {
    id: crypto.randomUUID(),
    roomId: id,
    userId: omid.id,
    joinedAt: new Date(now),
    seenAt: new Date(now + ahead),
  };
  await sql`insert into rooms.connections ${sql(ghost)}`;
  // Set by hand, as no JoinRoom ran for this row. If he were offline already, removing the row
  // would change nothing and no MemberLeft would be sent.
  await sql`update rooms.memberships set is_online = true where user_id = ${omid.id}`;
  // With the start as 0 s, the first run at 45 s pulls a time from the future back to 45 s. The
  // host is heard at 90 s. The last run at 150 s drops whoever was last heard before 60 s: the
  // ghost at 0 or 45 s goes, the host stays.
  now += 45_000;
  await runDueJobs();
  now += 45_000;
  await host.invoke('Heartbeat');
  now += 60_000;
  await runDueJobs();
  await host.hears(['MemberLeft', id, omid.id]);
  await host.hears(['RoomPresenceUpdated', id, 1]);
});

test('a phone that slept and wakes up is in its room again, unless it may no longer be there', async () => {
  let now = Date.now();
  const { signUp, runDueJobs } = await startServer(undefined, () => new Date(now));
  const [sara, omid] = [await signUp('سارا'), await signUp('امید')];
  const id = await newRoom(sara);
  await omid.post(`/rooms/${id}/join`, {});
  const [host, phone] = [await listen(sara), await listen(omid)];
  await enter(host, id);
  await enter(phone, id);
  // The phone is silent for 120 s, beyond the 90 s allowed, while the host's heartbeat halfway
  // leaves her at 60 s. Only the clock moves: the phone's connection stays open and keeps its
  // groups.
  const sleep = async () => {
    now += 60_000;
    await host.invoke('Heartbeat');
    now += 60_000;
    await runDueJobs();
  };
  await sleep();
  await host.hears(['MemberLeft', id, omid.id]);
  // The host heard the phone arrive at the start of the test too, and that older event would
  // satisfy the wait below.
  host.heard.length = 0;
  // The heartbeat finds no row to update, but the connection still has the room open, so the
  // server joins it again.
  await phone.invoke('Heartbeat');
  await host.hears(['MemberJoined', id, { userId: omid.id, fullName: 'امید کریمی', role: 'Member' }]);
  const { data: message } = await sara.post(`/rooms/${id}/messages`, { presetId: 'general.hello' });
  await phone.hears(['RoomQuickMessage', message]);

  await sleep();
  await sara.post(`/rooms/${id}/members/${omid.id}/moderate`, { mode: 2 });
  // The ban came while he was away. The heartbeat itself succeeds, as the refused join is caught
  // and the connection leaves the room's groups; the count stays at Sara alone.
  await phone.invoke('Heartbeat');
  expect((await sara.get<RoomDetail>(`/rooms/${id}`)).data!.onlineCount).toBe(1);
});

test('whoever has a room open is told when it is edited, or has other members or another host', async () => {
  const { signUp } = await startServer();
  const [sara, omid, mina] = [await signUp(), await signUp(), await signUp()];
  const id = await newRoom(sara);
  const visitor = await listen(mina);
  await enter(visitor, id);
  // The order matters: Omid has to join before Sara leaves, so that a member remains.
  for (const change of [
    () => sara.put(`/rooms/${id}`, { ...settings, title: 'هندسه' }),
    () => omid.post(`/rooms/${id}/join`, {}),
    () => sara.delete(`/rooms/${id}/leave`),
  ]) {
    // All three changes send an equal event, so an earlier one must not answer for a later one.
    visitor.heard.length = 0;
    await change();
    await visitor.hears(['RoomChanged', id]);
  }
});

test('nobody hears of the invitations of others, or has a room with an id of their choice to that end', async () => {
  const { signUp } = await startServer();
  const [sara, omid, stranger] = [await signUp(), await signUp(), await signUp()];
  // Proposes Sara's user id as the id of the new room. The server has to choose another.
  const { data: trap } = await stranger.post<RoomSummary>('/rooms', settings, sara.id);
  expect(trap!.id).not.toBe(sara.id);
  const [invited, spy] = [await listen(sara), await listen(stranger)];
  await enter(spy, trap!.id);
  await omid.post(`/rooms/${await newRoom(omid, { isPublic: false })}/invite/${sara.id}`, {});
  await vi.waitFor(() => expect(invited.names()).toContain('NewInvitation'));
  // An event the spy is sure to get. Once it is there, the missing invitation means something.
  await stranger.put(`/rooms/${trap!.id}`, settings);
  await spy.hears(['RoomChanged', trap!.id]);
  expect(spy.names()).not.toContain('NewInvitation');
  expect(invited.names()).toEqual(['NewInvitation']);
});

test('what is studied in a room counts for it, once, and nothing else does', async () => {
  let now = new Date('2026-03-10T08:00Z');
  const { signUp, sql } = await startServer(undefined, () => now);
  const [sara, omid] = [await signUp(), await signUp()];
  const [id, other] = [await newRoom(sara), await newRoom(omid)];
  await enter(await listen(sara), id);
  /** For half an hour. */
  const study = async (start: object) => {
    const { data } = await sara.post<StudySession>('/study/sessions/start', start);
    now = new Date(now.getTime() + 30 * 60_000);
    // Ended twice, as a device does that repeats a request: the second must add nothing.
    for (let tries = 0; tries < 2; tries++) await sara.put(`/study/sessions/${data!.id}/end`, {});
  };
  // Counts 10 minutes from before the start and the 30 that follow, which makes the 40 expected
  // below. The next two add none.
  await study({ roomId: id, secondsBefore: 600 }); // the server could not be reached before
  await study({}); // elsewhere, with the room open
  await study({ roomId: other }); // which she is no member of
  // The same key serves a session that is started in the room and an activity entered by hand,
  // whose 60 minutes must not reach the room.
  const key = randomUUID();
  await sara.post('/study/sessions/start', { roomId: id }, key);
  const byHand = { activityType: 'learning', date: '2026-03-10', durationMinutes: 60, source: 0 };
  const times = { startedAt: '2026-03-10T01:00:00Z', endedAt: '2026-03-10T02:00:00Z' };
  expect(await sara.post('/study/activities', { ...byHand, ...times }, key)).toMatchObject({ success: true });
  const { items } = (await sara.get<RoomMemberPage>(`/rooms/${id}/members`)).data!;
  expect(items[0]!.studyMinutes).toBe(40);
  const ranking = await listMostStudied(sql, { period: 'week', limit: 10 }, now);
  expect(ranking).toEqual([{ roomId: id, title: 'ریاضی', memberCount: 1, minutes: 40 }]);
});

test('a crowd that enters one room leaves the database to everybody else', async () => {
  const { sql, signUp } = await startServer();
  const [host, reza] = [await signUp(), await signUp()];
  const id = await newRoom(host, { capacity: 50 });
  const crowd = await Promise.all(Array.from({ length: 25 }, () => signUp()));
  // Declared outside because the joins can finish only after the transaction lets go of the room.
  // Awaiting them inside would never end.
  let answers: Promise<{ status: number }>[] = [];
  await sql.begin(async tx => {
    await tx`select from rooms.rooms where id = ${id} for update`;
    answers = crowd.map(student => student.post(`/rooms/${id}/join`, {}));
    await untilLocked(sql);
    // Somebody who has nothing to do with the room must get an answer while the crowd is still
    // waiting.
    expect(await reza.post('/identity/username', { username: 'reza' })).toMatchObject({ status: 200 });
    // Of the 25 joins, one waits for the lock in the database; the others must not occupy it
    // meanwhile.
    expect(await countLocked(sql)).toBe(1);
  });
  const statuses = (await Promise.all(answers)).map(({ status }) => status);
  expect(new Set(statuses)).toEqual(new Set([200]));
});
