// Measures how fast the server answers one student while others do at once what could keep it busy.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { SECRET, startBenchmark } from '../test/benchmark';
import type { Sql } from './database';
import { AccessTokens } from './tokens';

const LIMIT = 3; // times as long as with an idle server
/** In milliseconds, for whatever becomes of the process that measures. */
const LONGEST_ATTACK = 180_000;

/** Until what the attack has left behind is done. */
const SETTLING = 12_000;

interface Attack {
  accounts: number;
  /** What the accounts have before it begins. */
  prepare?(sql: Sql, userIds: string[]): Promise<unknown>;
  /** One round, which is repeated until the measurement is over. */
  act(address: string, tokens: string[], round: number): Promise<unknown>;
}

const words = Array.from({ length: 60 }, (_, index) => index.toString(36).padStart(2, 'x'));
const visitor = { 'x-forwarded-for': '203.0.113.9' };

const attacks: Record<string, Attack> = {
  'many writes, pictures and connections': {
    accounts: 1,
    async act(address, [token = ''], round) {
      for (let count = 0; count < 100; count++) connect(address, token);
      const now = Date.now();
      const writes = Array.from({ length: 300 }, (_, index) => {
        const endedAt = new Date(now - (round * 300 + index) * 60_000);
        const startedAt = new Date(endedAt.getTime() - 60_000);
        const date = startedAt.toISOString().slice(0, 10);
        const entry = { activityType: 'test', durationMinutes: 1, date, startedAt, endedAt, source: 1 };
        return post(`${address}/api/v1/study/activities`, JSON.stringify(entry), bearer(token));
      });
      const pictures = Array.from({ length: 30 }, () =>
        ask(`${address}/api/v1/referral/qr?size=1024`, { headers: bearer(token) }),
      );
      await Promise.all([...writes, ...pictures]);
    },
  },
  'megabytes of nested lists': {
    accounts: 1,
    act: (address, [token = '']) => {
      const nested = '['.repeat(1_000_000);
      return Promise.all([
        ...times(4, () => post(`${address}/api/v1/identity/login`, nested, visitor)),
        ...times(4, () => post(`${address}/api/v1/planning/todos`, nested, bearer(token))),
      ]);
    },
  },
  'searches of long notes for many words': {
    accounts: 5,
    prepare: (sql, userIds) => sql`
      insert into knowledge.notes (user_id, title, content, search_text, created_at, updated_at)
      select user_id, 'long', '', repeat('x', 49000) || ${words.join('-')}, now(), now()
      from unnest(${userIds}::uuid[]) user_id, generate_series(1, 400)`,
    act: (address, tokens) => {
      const search = encodeURIComponent([...words, 'zz'].join(' ')); // which none of them has
      const path = `${address}/api/v1/knowledge/notes?search=${search}`;
      return Promise.all(tokens.flatMap(token => times(8, () => ask(path, { headers: bearer(token) }))));
    },
  },
  'registrations, 40 at a time': {
    accounts: 0,
    act: (address, _tokens, round) =>
      Promise.all(
        times(40, index => {
          const phone = `0935${String(round * 40 + index).padStart(7, '0')}`;
          const person = { phone, password: 'correct horse 1', firstName: 'سارا', lastName: 'کریمی' };
          return post(`${address}/api/v1/identity/register`, JSON.stringify(person), visitor);
        }),
      ),
  },
  'a visitor who guesses passwords': {
    accounts: 0,
    act: (address, _tokens, round) =>
      Promise.all(
        times(200, index => {
          const phone = `0936${String(round * 200 + index).padStart(7, '0')}`;
          return post(`${address}/api/v1/identity/login`, JSON.stringify({ phone, password: 'x' }), visitor);
        }),
      ),
  },
  'an account that ignores its refusals': {
    accounts: 1,
    act: (address, [token = '']) =>
      Promise.all(
        times(50, async () => {
          for (let count = 0; count < 50; count++) {
            await ask(`${address}/api/v1/study/stats/today`, { headers: bearer(token) });
          }
        }),
      ),
  },
};

const [name, address, ...tokens] = process.argv.slice(2);
if (address) await keepUp(attacks[name!]!, address, tokens);
else await compare(name ? [name] : Object.keys(attacks));

async function compare(names: string[]) {
  const clientFolder = mkdtempSync(join(tmpdir(), 'bench-client-'));
  writeFileSync(join(clientFolder, 'index.html'), '<!doctype html><title>کتاوو</title>');
  writeFileSync(join(clientFolder, 'main.js'), 'start();'.repeat(1000));
  const { sql, server, request, listen, measure, end } = await startBenchmark(clientFolder);
  const own = await listen();
  const asked = {
    today: () => request('GET', '/study/stats/today'),
    'a script': () => server.inject('/main.js'),
  };
  const measureAll = async (when: string) => {
    const medians: number[] = [];
    for (const [what, act] of Object.entries(asked)) medians.push(await measure(`${what}, ${when}`, act));
    return medians;
  };
  await measureAll('warming up');
  let isFair = true;
  for (const attack of names) {
    const { accounts, prepare } = attacks[attack]!;
    const userIds = await addUsers(sql, accounts);
    await prepare?.(sql, userIds);
    console.log(`\n${attack}`);
    const idle = await measureAll('idle');
    const given = userIds.map(userId => new AccessTokens(SECRET).create({ userId, sessionId: '' }));
    const attacker = fork(import.meta.filename, [attack, own, ...given]);
    const [said] = (await Promise.race([once(attacker, 'message'), once(attacker, 'exit')])) as unknown[];
    if (said !== 'begun') throw new Error('The attack ended early.');
    const busy = await measureAll('busy');
    attacker.kill();
    await once(attacker, 'exit');
    await sleep(SETTLING);
    const ratios = busy.map((time, index) => time / idle[index]!);
    console.log(`${ratios.map(ratio => ratio.toFixed(1)).join(' and ')} times as long`);
    isFair &&= ratios.every(ratio => ratio <= LIMIT);
  }
  rmSync(clientFolder, { recursive: true });
  await end(isFair);
}

async function addUsers(sql: Sql, count: number): Promise<string[]> {
  const users = await sql<{ id: string }[]>`
    insert into identity.users (phone, first_name, last_name)
    select gen_random_uuid(), 'امید', 'کریمی' from generate_series(1, ${count}) returning id`;
  return users.map(({ id }) => id);
}

async function keepUp({ act }: Attack, server: string, accounts: string[]) {
  setTimeout(() => process.exit(), LONGEST_ATTACK).unref();
  setTimeout(() => process.send!('begun'), 5000); // what everybody may ask at once is over by then
  for (let round = 0; ; round++) await act(server, accounts, round);
}

function times<Result>(count: number, act: (index: number) => Result): Result[] {
  return Array.from({ length: count }, (_, index) => act(index));
}

function bearer(token: string) {
  return { authorization: `Bearer ${token}` };
}

function post(path: string, body: string, headers: Record<string, string>) {
  return ask(path, { method: 'POST', headers: { ...headers, 'content-type': 'application/json' }, body });
}

async function ask(path: string, init: RequestInit) {
  await fetch(path, init).then(
    reply => reply.arrayBuffer(),
    () => undefined,
  );
}

/** With frames of nothing but separators. */
function connect(server: string, token: string) {
  const socket = new WebSocket(`${server.replace('http', 'ws')}/hubs/notifications?access_token=${token}`);
  socket.on('error', () => undefined);
  socket.on('open', () => {
    socket.send('{"protocol":"json","version":1}\u001e');
    socket.send('\u001e'.repeat(65_000));
  });
}
