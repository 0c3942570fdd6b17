import { once } from 'node:events';
import { createConnection } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import * as z from 'zod';
import { untilLocked } from '../test/locks';
import { createDatabase, device, startServer } from '../test/server';
import { createApi } from './api';
import { connect } from './database';
import { joinGroup, leaveGroup, publisher } from './events';
import { Hub, serveHubs } from './hub';
import { type HubRules, method } from './hub-connection';
import { Refusal } from './refusal';
import { AccessTokens } from './tokens';
import { UserLimits } from './user-limits';

const publish = publisher<{ Changed: [number] }>('notifications');

test('opens no connection without a good token, nor to an unknown hub', async () => {
  const sara = await (await startServer()).signUp();
  const expired = new AccessTokens('test').create({ userId: sara.id, sessionId: '' }, -1);
  await expect(sara.hub('notifications', expired).start()).rejects.toThrow('401');
  await expect(sara.hub('unknown').start()).rejects.toThrow();
});

test('answers a call with what its method returns, or with the reason why not', async () => {
  const rules: HubRules = {
    methods: {
      Double: method([z.number(), z.string().optional()], (caller, amount) => [caller.userId, 2 * amount]),
      Leave: method([], () => {
        throw new Refusal(403, 'Room.Closed', 'اتاق بسته است.');
      }),
      Break: method([], () => JSON.parse('a secret')),
    },
  };
  const parts = {
    sql: connect('postgres://nowhere'),
    tokens: new AccessTokens('test'),
    limits: new UserLimits(),
  };
  const api = await createApi(parts);
  serveHubs(api, new Map([['test', new Hub(() => rules)]]), parts);
  onTestFinished(() => api.close());
  const sara = device(await api.listen(), 'sara');
  const hub = sara.hub('test');
  await hub.start();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());

  expect(await hub.invoke('Double', 4)).toEqual(['sara', 8]);
  await expect(hub.invoke('Double', '4')).rejects.toThrow('اطلاعات واردشده درست نیست.');
  await expect(hub.invoke('Double')).rejects.toThrow('اطلاعات واردشده درست نیست.');
  await expect(hub.invoke('Leave')).rejects.toThrow(/^اتاق بسته است.$/);
  await expect(hub.invoke('Break')).rejects.toThrow('خطایی رخ داد');
  await expect(hub.invoke('constructor')).rejects.toThrow('no method');
  expect(log.mock.calls).toEqual([['A hub call failed.', 'Break', expect.stringContaining('SyntaxError')]]); // and no refusals
  await hub.stop();
});

test('an event reaches its group through every process, and nobody else', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const [sara, reza] = [await first.signUp(), await first.signUp()];
  const heard = vi.fn();
  const hubs = [sara.hub('notifications'), second.on(sara).hub('notifications'), reza.hub('notifications')];
  for (const [index, hub] of hubs.entries()) {
    hub.on('Changed', (value: number) => {
      heard(index, value);
    });
    await hub.start();
  }
  await publish(first.sql, sara.id, 'Changed', 7);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(2));
  expect(heard.mock.calls.sort()).toEqual([
    [0, 7],
    [1, 7],
  ]);
  for (const hub of hubs) await hub.stop();
});

test('a user joins and leaves a group with every connection, in the order of the commits', async () => {
  const database = await createDatabase();
  const [first, second] = [await startServer(database), await startServer(database)];
  const [sara, reza] = [await first.signUp(), await first.signUp()];
  const hubs = [sara.hub('notifications'), second.on(sara).hub('notifications'), reza.hub('notifications')];
  const heard = hubs.map((): number[] => []);
  for (const [index, hub] of hubs.entries()) {
    hub.on('Changed', (value: number) => heard[index]!.push(value));
    await hub.start();
  }
  const refused = first.sql.begin(async tx => {
    await joinGroup(tx, 'notifications', { userId: reza.id, group: 'room' });
    throw new Error('rolled back');
  });
  await expect(refused).rejects.toThrow('rolled back');
  await first.sql.begin(async tx => {
    await publish(tx, 'room', 'Changed', 0);
    await joinGroup(tx, 'notifications', { userId: sara.id, group: 'room' });
    for (let value = 1; value <= 600; value++) await publish(tx, 'room', 'Changed', value);
    await leaveGroup(tx, 'notifications', { userId: sara.id, group: 'room' });
    await publish(tx, 'room', 'Changed', 601);
  });
  for (const { id } of [sara, reza]) await publish(first.sql, id, 'Changed', 1000);

  const inTheRoom = Array.from({ length: 600 }, (_, index) => index + 1);
  await vi.waitFor(() => expect(heard).toEqual([[...inTheRoom, 1000], [...inTheRoom, 1000], [1000]]));
  for (const hub of hubs) await hub.stop();
});

test('a connection ends with its session, also with one that ran out', async () => {
  const { sql, signUp, on } = await startServer();
  const { id } = await signUp();
  const closed = vi.fn();
  const sessions = await sql<{ id: string }[]>`
    insert into identity.sessions (user_id, token_hash, expires_at)
    select ${id}, '', now() + interval '1 day' from generate_series(1, 2) returning id`;
  for (const session of sessions) {
    const token = new AccessTokens('test').create({ userId: id, sessionId: session.id });
    const hub = on({ id }).hub('notifications', token);
    hub.onclose(closed);
    await hub.start();
  }
  // Only now, as the server clears away what ran out whenever it likes.
  await sql`update identity.sessions set expires_at = now() - interval '1 day' where id = ${sessions[0]!.id}`;
  await sql`delete from identity.sessions`;
  await vi.waitFor(() => expect(closed).toHaveBeenCalledTimes(2));
});

test.each([
  ['no JSON', '\x1e'.repeat(60_000)],
  ['a target that is no text', '{"type":1,"invocationId":"1","target":{},"arguments":[]}\x1e'],
  ['a target as long as a text', `{"type":1,"invocationId":"1","target":"${'x'.repeat(50_000)}"}\x1e`],
  ['arguments that are no list', '{"type":1,"invocationId":"1","target":"x","arguments":"x"}\x1e'],
])('a connection ends at its first bad message: %s', async (_, message) => {
  const { signUp, address } = await startServer();
  const token = new AccessTokens('test').create({ userId: (await signUp()).id, sessionId: '' });
  const socket = new WebSocket(`${address}/hubs/notifications?access_token=${token}`);
  const heard: string[] = [];
  socket.on('message', data => heard.push(...(data as Buffer).toString().split('\x1e').filter(Boolean)));
  await once(socket, 'open');
  socket.send(`{"protocol":"json","version":1}\x1e${message.slice(0, 60_000)}`);
  await once(socket, 'close');
  expect(heard).toEqual(['{}', '{"type":7,"error":"That is no message of the protocol."}']);
});

test('nobody keeps hundreds of connections open', async () => {
  const { signUp, address } = await startServer();
  const token = new AccessTokens('test').create({ userId: (await signUp()).id, sessionId: '' });
  const sockets: WebSocket[] = [];
  const openSockets = () => sockets.filter(({ readyState }) => readyState === WebSocket.OPEN);
  for (let i = 0; i < 80; i++) {
    const socket = new WebSocket(`${address}/hubs/notifications?access_token=${token}`);
    await once(socket, 'open');
    sockets.push(socket);
  }
  await expect.poll(openSockets).toHaveLength(60);
  expect(openSockets()).toContain(sockets.at(-1));
});

test('a server that is ending answers what it was asked, and waits for no half-open connection', async () => {
  const { sql, signUp, address, close } = await startServer();
  const sara = await signUp();
  const { port } = new URL(address);
  const halfOpen = createConnection({ port: Number(port), host: 'localhost', allowHalfOpen: true });
  onTestFinished(() => void halfOpen.destroy());
  halfOpen.write(
    'GET /hubs/unknown HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n',
  );
  await once(halfOpen, 'data');

  vi.useFakeTimers({ toFake: ['setTimeout'] }); // after a while it would cut everybody off
  onTestFinished(() => void vi.useRealTimers());
  let answer: Promise<unknown> | undefined;
  let ended: Promise<void> | undefined;
  await sql.begin(async tx => {
    await tx`select from identity.users where id = ${sara.id} for update`;
    answer = sara.post('/identity/username', { username: 'sara' });
    await untilLocked(sql);
    ended = close();
    const reach = () =>
      fetch(address).then(
        () => 'open',
        () => 'closed',
      );
    await expect.poll(reach).toBe('closed');
  });
  expect(await answer).toMatchObject({ status: 200 });
  await ended;
});

test('a server that is ending takes no new connection, which would keep it running', async () => {
  const { sql, signUp, address, close } = await startServer();
  const token = new AccessTokens('test').create({ userId: (await signUp()).id, sessionId: '' });
  let ended: Promise<void> | undefined;
  // An event that cannot be read yet holds the server in the middle of ending.
  await sql.begin(async tx => {
    await tx`lock table events`;
    await sql`select pg_notify('events', '1')`;
    await untilLocked(sql);
    ended = close();
    const socket = new WebSocket(`${address}/hubs/notifications?access_token=${token}`);
    onTestFinished(() => socket.terminate());
    await expect(once(socket, 'open')).rejects.toThrow('503');
  });
  await ended;
});
