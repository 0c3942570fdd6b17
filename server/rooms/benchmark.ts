// Measures that a message's way to its room, the list and its search hardly depend on how many rooms there are.
import { WebSocket } from 'ws';
import { AccessTokens } from '../core/tokens';
import { SECRET, startBenchmark } from '../test/benchmark';
import { presetCatalogue } from './message-presets';

const MAX_TIMES_SLOWER = 2;
const A_ROOM = 20;
const END = '\x1e';

const { sql, now, request, measure, listen, end } = await startBenchmark();
const address = await listen();
const tokens = new AccessTokens(SECRET);

/** Public rooms with this many members each, the first of them in `users`. */
async function addRooms(count: number, members: number) {
  const rooms = await sql<{ id: string; users: string[] }[]>`
    with added as (
      insert into rooms.rooms
        (title, capacity, is_public, created_at, last_active_at, tags, words, sort_title)
      select title, 50, true, ${now}::timestamptz - n * interval '1 minute', ${now}::timestamptz - n * interval '7 s',
        array[subject], array_to_tsvector(array[subject, 'گروه', n::text]), title
      from generate_series(1, ${count}::int) n,
        lateral (select (array['ریاضی', 'فیزیک', 'شیمی', 'زیست', 'ادبیات'])[n % 5 + 1] as subject) s,
        lateral (select subject || ' گروه ' || n as title) t
      returning id
    ), people as (
      insert into identity.users (phone, first_name, last_name)
      select gen_random_uuid(), 'سارا', 'کریمی' from generate_series(1, ${count * members}::int)
      returning id
    ), numbered as (
      select id, (row_number() over () - 1) / ${members}::int as room from people
    )
    select added.id, array_agg(numbered.id) as users
    from (select id, row_number() over () - 1 as room from added) added join numbered using (room) group by added.id`;
  for (const { id, users } of rooms) {
    await sql`
      insert into rooms.memberships (room_id, user_id, role, joined_at, last_seen_at)
      select ${id}::uuid, unnest(${users}::uuid[]), 2, ${now}, ${now}`;
  }
  return rooms;
}

interface Room {
  id: string;
  users: string[];
  sockets: WebSocket[];
}

/** Opens a room on one device of each of its members. */
async function openRoom({ id, users }: { id: string; users: string[] }): Promise<Room> {
  const sockets = await Promise.all(
    users.map(user => {
      const socket = new WebSocket(`${address.replace('http', 'ws')}/hubs/study-room`, {
        headers: { authorization: `Bearer ${tokens.create({ userId: user, sessionId: '' })}` },
      });
      socket.on('open', () => {
        socket.send(JSON.stringify({ protocol: 'json', version: 1 }) + END);
        socket.send(
          JSON.stringify({ type: 1, invocationId: '1', target: 'JoinRoom', arguments: [id] }) + END,
        );
      });
      return new Promise<WebSocket>((resolve, reject) => {
        socket.on('error', reject);
        socket.on('message', (data: Buffer) => data.includes('"invocationId"') && resolve(socket));
      });
    }),
  );
  return { id, users, sockets };
}

/** How long it takes until everybody in a room has a message, as the median of many, in milliseconds. */
async function measureMessages(rooms: Room[]): Promise<number> {
  const presets = presetCatalogue.categories.flatMap(({ messages }) => messages);
  const times: number[] = [];
  for (let run = 0; run < 200; run++) {
    await sql`truncate rooms.messages`; // nobody is too fast here
    const { id, users, sockets } = rooms[(run * 37) % rooms.length]!;
    const heard = sockets.map(
      socket =>
        new Promise<void>(resolve => {
          const listener = (data: Buffer) => {
            if (!data.includes('RoomQuickMessage')) return;
            socket.off('message', listener);
            resolve();
          };
          socket.on('message', listener);
        }),
    );
    const start = performance.now();
    const reply = await fetch(`${address}/api/v1/rooms/${id}/messages`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${tokens.create({ userId: users[run % users.length]!, sessionId: '' })}`,
        'content-type': 'application/json',
      },
      body: JSON.stringify({ presetId: presets[run % presets.length]!.id }),
    });
    if (!reply.ok) throw new Error(await reply.text());
    await Promise.all(heard);
    times.push(performance.now() - start);
  }
  return times.sort((one, other) => one - other)[times.length >> 1]!;
}

const list = async () => [
  await measure('the list', () => request('GET', '/rooms/v2')),
  await measure('the newest rooms', () => request('GET', '/rooms/v2?sort=created')),
  await measure('a search for many', () => request('GET', `/rooms/v2?q=${encodeURIComponent('ریاضی')}`)),
  await measure('a search for one', () => request('GET', `/rooms/v2?q=${encodeURIComponent('گروه 100')}`)),
];

const rooms = await addRooms(100, A_ROOM);
await sql`analyze`;
const open = [await openRoom(rooms[0]!)];
await measureMessages(open); // the first ones are slow
const alone = await measureMessages(open);
console.log(`a message in one room  ${alone.toFixed(1)} ms`);
for (const room of rooms.slice(1)) open.push(await openRoom(room));
const among = await measureMessages(open);
console.log(`a message in one of 100 rooms with ${100 * A_ROOM} people  ${among.toFixed(1)} ms`);
for (const socket of open.flatMap(({ sockets }) => sockets)) socket.terminate();

console.log('100 rooms:');
const few = await list();
await addRooms(9_900, 1);
await sql`analyze`;
console.log('10,000 rooms:');
const many = await list();
const passed = [among / alone, ...many.map((median, i) => median / few[i]!)].every(
  slower => slower <= MAX_TIMES_SLOWER,
);
console.log(passed ? 'Passed.' : `More than ${MAX_TIMES_SLOWER} times slower.`);
await end(passed);
