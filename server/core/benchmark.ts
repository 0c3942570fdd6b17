// Measures how fast the server answers one student while another does all at once what could keep it busy.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { WebSocket } from 'ws';
import { SECRET, startBenchmark } from '../test/benchmark';
import { AccessTokens } from './tokens';

const LIMIT = 3; // times as long as with an idle server

if (process.argv[2] === 'attack') await attack(process.argv[3]!, process.argv[4]!);
else await compare();

async function compare() {
  const { sql, request, listen, measure, end } = await startBenchmark();
  const user = { phone: '09120000001', firstName: 'امید', lastName: 'کریمی', passwordHash: '', status: 1 };
  const [{ id: userId }] = await sql<[{ id: string }]>`
    insert into identity.users ${sql(user)} returning id`;
  const token = new AccessTokens(SECRET).create({ userId, sessionId: '' });
  const askToday = () => request('GET', '/study/stats/today');

  await measure('warming up', askToday);
  const idle = await measure('idle', askToday);
  const attacker = fork(import.meta.filename, ['attack', await listen(), token]);
  await once(attacker, 'message');
  const busy = await measure('beside the other', askToday);
  attacker.kill();
  await once(attacker, 'exit');
  console.log(`${(busy / idle).toFixed(1)} times as long`);
  await end(busy <= idle * LIMIT);
}

/** Until it is ended: many writes and large pictures, many connections, and frames of nothing but separators. */
async function attack(address: string, token: string) {
  const headers = { authorization: `Bearer ${token}`, 'content-type': 'application/json' };
  const ask = (path: string, init?: RequestInit) =>
    fetch(`${address}/api/v1${path}`, { ...init, headers }).then(
      reply => reply.arrayBuffer(),
      () => undefined,
    );
  const connect = () => {
    const socket = new WebSocket(`${address.replace('http', 'ws')}/hubs/notifications?access_token=${token}`);
    socket.on('error', () => undefined);
    socket.on('open', () => {
      socket.send('{"protocol":"json","version":1}\u001e');
      socket.send('\u001e'.repeat(65_000));
    });
  };
  const now = Date.now();
  for (let round = 0; ; round++) {
    for (let count = 0; count < 100; count++) connect();
    const writes = Array.from({ length: 300 }, (_, index) => {
      const endedAt = new Date(now - (round * 300 + index) * 60_000);
      const startedAt = new Date(endedAt.getTime() - 60_000);
      const entry = {
        activityType: 'test',
        durationMinutes: 1,
        date: startedAt.toISOString().slice(0, 10),
        startedAt,
        endedAt,
        source: 1,
      };
      return ask('/study/activities', { method: 'POST', body: JSON.stringify(entry) });
    });
    const pictures = Array.from({ length: 30 }, () => ask('/referral/qr?size=1024'));
    if (round === 0) process.send!('begun');
    await Promise.all([...writes, ...pictures]);
  }
}
