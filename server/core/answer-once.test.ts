/*
 * Sends the same POST again with the same idempotency key and checks that it takes effect once.
 * Two servers share one database in some tests, so what they know of each other's requests has to
 * come from there and not from memory. The later tests look into the `answered` table, where
 * `answerOnce` keeps a reply under its user and key, and check when such a reply is dropped or
 * never kept.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { createDatabase, startServer } from '../test/server';

const day = '2026-03-02';
const at = (time: string) => `${day}T${time}:00Z`;
const now = () => new Date(at('12:00'));
/**
 * Its reminder falls at 13:45, which is still ahead of the clock's 12:00.
 */
const event = {
  startAt: at('14:00'),
  endAt: at('15:00'),
  isAllDay: false,
  reminderMinutes: 15,
  color: '#112233',
};
const milestone = { occurredOn: day, category: 7, isPinned: false, isPublic: true };
const look = { description: null, linkUrl: null };
const room = { capacity: 5, isPublic: false, voiceEnabled: false, pttEnabled: false };

// Each row holds a path, a body, and the fields that turn this body into a different text.
test.each([
  ['/planning/todos', { title: 'حد', priority: 'Low' }, { title: 'مشتق' }],
  ['/calendar/events', { ...event, title: 'حد' }, { title: 'مشتق' }],
  ['/knowledge/notes', { title: 'حد', content: '' }, { title: 'مشتق' }],
  ['/knowledge/decks', { name: 'حد' }, { name: 'مشتق' }],
  ['/knowledge/mistakes', { subject: 'ریاضی', topic: 'حد' }, { topic: 'مشتق' }],
  ['/identity/profile/milestones', { ...milestone, ...look, title: 'حد' }, { title: 'مشتق' }],
  ['/rooms', { ...room, title: 'حد' }, { title: 'مشتق' }],
])('%s makes one thing of the same text, however often it is sent', async (path, body, edit) => {
  const database = await createDatabase();
  const servers = [await startServer(database, now), await startServer(database, now)];
  const sara = await servers[0]!.signUp();
  const key = randomUUID();
  // Both servers get the request at the same moment, under one key.
  const send = (body: object) =>
    Promise.all(servers.map(({ on }) => on(sara).post<{ id: string }>(path, body, key)));
  // In the first round the two servers race each other, and in the second the thing is there
  // already. All four replies must be equal.
  const replies = [...(await send(body)), ...(await send(body))];
  const { data: first } = replies[0]!;
  expect(first!.id).toBeTruthy();
  for (const { data } of replies) expect(data).toEqual(first);
  // The key alone does not make a repeat: with another text it has to yield a thing of its own.
  const [other] = await send({ ...body, ...edit });
  expect(other!.data).toMatchObject(edit);
  expect(other!.data!.id).not.toBe(first!.id);
  // Keys count per user, so the same key and body from somebody else must not lead to the first
  // student's thing.
  const reza = await servers[0]!.signUp();
  expect((await reza.post<{ id: string }>(path, body, key)).data!.id).not.toBe(first!.id);
});

test('what was deleted is made anew when it is saved again', async () => {
  const sara = await (await startServer()).signUp();
  const [key, note] = [randomUUID(), { title: 'حد', content: '' }];
  const first = await sara.post<{ id: string }>('/knowledge/notes', note, key);
  await sara.delete(`/knowledge/notes/${first.data!.id}`);
  // Were the first answer simply given again, it would name a note that is gone, and the list
  // below would be empty.
  const second = await sara.post<{ id: string }>('/knowledge/notes', note, key);
  expect(await sara.get('/knowledge/notes')).toMatchObject({ data: [second.data] });
});

test('a card is counted once', async () => {
  const sara = await (await startServer()).signUp();
  const { data: deck } = await sara.post<{ id: string }>('/knowledge/decks', { name: 'شیمی' });
  const key = randomUUID();
  const send = () => sara.post(`/knowledge/decks/${deck!.id}/cards`, { front: 'مول', back: '۶' }, key);
  // Sent side by side, so that neither request can rely on the other having finished. The count of
  // the deck would show 2 if both had raised it.
  await Promise.all([send(), send()]);
  expect((await sara.get('/knowledge/decks')).data).toMatchObject([{ cardCount: 1 }]);
});

test('what can’t be done twice is answered again, through any server, until a day has passed', async () => {
  const database = await createDatabase();
  let time = now();
  const clock = () => time;
  const servers = [await startServer(database, clock), await startServer(database, clock)];
  const { sql, signUp, runDueJobs } = servers[0]!;
  const [sara, reza, mina] = [await signUp(), await signUp(), await signUp()];
  const invite = ({ id }: typeof sara) => ({
    challengedUserId: id,
    challengedUsername: 'دوست',
    durationDays: 7,
  });
  // Two keys, so that one answer can be aged below while the other stays young.
  const keys = { young: randomUUID(), old: randomUUID() };
  const send = () =>
    Promise.all(
      servers.flatMap(({ on }) => [
        on(sara).post('/challenges', invite(mina), keys.young),
        on(sara).post('/challenges', invite(reza), keys.old),
      ]),
    );
  // Two rounds on two servers with two invitations make eight requests. The route's empty answer
  // is stored as the JSON text `null`, which differs from a missing answer in SQL, so a repeat
  // finds it and sends no second notification.
  for (let times = 0; times < 2; times++) {
    for (const reply of await send()) expect(reply).toMatchObject({ success: true, data: null });
  }
  expect((await mina.get('/notifications')).data).toMatchObject([{ type: 'challenge.invite' }]);
  expect((await reza.get('/notifications')).data).toMatchObject([{ type: 'challenge.invite' }]);

  // Past the limit of a day by one hour.
  await sql`update answered set made_at = made_at - interval '25 hours' where key = ${keys.old}`;
  // More than are removed in one go.
  await sql`
    insert into answered (user_id, key, input, made_at)
    select ${reza.id}, gen_random_uuid(), gen_random_uuid(), now() - interval '2 days' from generate_series(1, 45000)`;
  // The servers' clock moves on by a minute before the due jobs run. Afterwards the aged key and
  // the 45,000 older rows are gone.
  time = new Date(time.getTime() + 60_000);
  await runDueJobs();
  expect(await sql`select key from answered`).toEqual([{ key: keys.young }]);
});

test('a refusal is not kept, and nothing of what was refused', async () => {
  const { sql, signUp } = await startServer(undefined, now);
  const [sara, reza] = [await signUp(), await signUp()];
  const battle = { challengedUserId: reza.id, challengedUsername: 'رضا', durationDays: 7 };
  const invite = (key = randomUUID()) => sara.post('/challenges', battle, key);
  // This battle is the reason why the next invitation is refused.
  await invite();
  const key = randomUUID();
  expect(await invite(key)).toMatchObject({ success: false });
  // With the cause gone, the same key must run the route again. That works because the refusal is
  // thrown inside the transaction, which takes the row in `answered` back with it.
  await sql`delete from arena.battles`;
  expect(await invite(key)).toMatchObject({ success: true });
  expect(await sql`select from arena.battles`).toHaveLength(1);
});
