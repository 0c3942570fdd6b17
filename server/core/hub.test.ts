import { once } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { createDatabase, startServer } from '../test/server';
import { publisher } from './events';
import { AccessTokens } from './tokens';

const publish = publisher<{ Changed: [number] }>('notifications');

test('opens no connection without a good token, nor to an unknown hub', async () => {
  const sara = await (await startServer()).signUp();
  const expired = new AccessTokens('test').create({ userId: sara.id, sessionId: '' }, -1);
  await expect(sara.hub('notifications', expired).start()).rejects.toThrow('401');
  await expect(sara.hub('unknown').start()).rejects.toThrow();
});

test('answers a call that it cannot fulfil with the reason', async () => {
  const sara = await (await startServer()).signUp();
  const hub = sara.hub('notifications');
  await hub.start();
  await expect(hub.invoke('constructor')).rejects.toThrow('no method');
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

test('a server that is ending takes no new connection, which would keep it running', async () => {
  const { sql, signUp, address, close } = await startServer();
  const token = new AccessTokens('test').create({ userId: (await signUp()).id, sessionId: '' });
  let ended: Promise<void> | undefined;
  // An event that cannot be read yet holds the server in the middle of ending.
  await sql.begin(async tx => {
    await tx`lock table events`;
    await sql`select pg_notify('events', '1')`;
    await expect
      .poll(() => sql`select from pg_locks where relation = 'events'::regclass and not granted`)
      .not.toHaveLength(0);
    ended = close();
    const socket = new WebSocket(`${address}/hubs/notifications?access_token=${token}`);
    onTestFinished(() => socket.terminate());
    await expect(once(socket, 'open')).rejects.toThrow('503');
  });
  await ended;
});
