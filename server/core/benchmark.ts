// Measures how fast the server answers one student while others do for ten seconds what could keep it busy.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { WebSocket } from 'ws';
import { tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import { SECRET, startBenchmark } from '../test/benchmark';
import type { Sql } from './database';
import { AccessTokens } from './tokens';

const LIMIT = 3; // times as long as with an idle server
/** For any single request. Like all times here in milliseconds. */
const LONGEST_WAIT = 3_000;
const ATTACK = 10_000;
const IDLE = 3_000;
/** Between two looks: a user may ask for twenty things a second. */
const PAUSE = 50;
/** For whatever becomes of the process that measures. */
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
/** Of a network of their own: those who share it wait some milliseconds in the same line. */
const otherVisitor = { 'x-forwarded-for': '198.51.100.9' };
const longEvents = '/api/v1/calendar/events?from=2026-01-01T00:00:00Z&to=2026-12-31T00:00:00Z';
let largePicture: Buffer | undefined;
const LONG_LETTER = 'ﷺ'; // stands for eighteen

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
  'registrations, 300 at a time': {
    accounts: 0,
    act: (address, _tokens, round) =>
      Promise.all(
        times(300, index => {
          const phone = `0935${String(round * 300 + index).padStart(7, '0')}`;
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
  'a visitor with a hundred connections': {
    accounts: 0,
    act: address =>
      Promise.all(
        times(100, async index => {
          const paths = ['/api/v1/app/config', '/main.js', `/u/${index}`, '/api/v1/study/stats/today'];
          for (let count = 0; count < 100; count++) {
            await ask(address + paths[count % paths.length]!, { headers: otherVisitor });
          }
        }),
      ),
  },
  'a visitor who asks for files alone, a thousand at a time': {
    accounts: 0,
    act: address => Promise.all(times(1000, () => ask(`${address}/main.js`, { headers: otherVisitor }))),
  },
  'long calls to hubs, whose answers nobody reads': {
    accounts: 5,
    async act(address, tokens) {
      const call = JSON.stringify({ type: 1, invocationId: '1', target: 'x'.repeat(64_000) }) + '\u001e';
      for (const token of tokens) for (let count = 0; count < 59; count++) connect(address, token, call);
      await sleep(5000);
    },
  },
  'exams from decks with a long letter in their names': {
    accounts: 1,
    prepare: (sql, userIds) => sql`
      insert into knowledge.decks (user_id, name, subject_name, created_at)
      select user_id, repeat(${LONG_LETTER}, 95) || n, repeat(${LONG_LETTER}, 95) || n, now()
      from unnest(${userIds}::uuid[]) user_id, generate_series(1, 300) n`,
    act: (address, [token = '']) =>
      post(`${address}/api/v1/tavik/exams`, JSON.stringify({ questionCount: 5 }), bearer(token)),
  },
  'questions of long letters': {
    accounts: 1,
    act: (address, [token = '']) => {
      const message = LONG_LETTER.repeat(1000);
      const history = times(6, () => ({ role: 'user', content: message }));
      const body = JSON.stringify({ message, history });
      return Promise.all(times(60, () => post(`${address}/api/v1/tavik/chat`, body, bearer(token))));
    },
  },
  'notes of long letters, and of one with thousands of signs': {
    accounts: 1,
    act: (address, [token = '']) => {
      const letters = [LONG_LETTER.repeat(50_000), '\u0301'.repeat(25_000) + '\u0323'.repeat(25_000)];
      const bodies = letters.map(content => JSON.stringify({ title: 'x', content }));
      const path = `${address}/api/v1/knowledge/notes`;
      return Promise.all(times(300, index => post(path, bodies[index % 2]!, bearer(token))));
    },
  },
  'timers with thousands of pauses': {
    accounts: 5,
    async act(address, tokens, round) {
      const date = tehranDayKeyPlus(new Date(), -1 - (round % 90));
      const midnight = tehranDayStart(date).getTime();
      const add = (token: string, from: number, minutes: number, runs?: object[]) => {
        const [startedAt, endedAt] = [new Date(from), new Date(from + minutes * 60_000)];
        const timed = {
          activityType: 'test',
          durationMinutes: minutes,
          date,
          startedAt,
          endedAt,
          source: 1,
          runs,
        };
        return post(`${address}/api/v1/study/activities`, JSON.stringify(timed), bearer(token));
      };
      const paused = times(20, place => midnight + place * 3_600_000);
      const runsFrom = (from: number) =>
        times(700, index => ({ start: from + index * 80, end: from + index * 80 + 40 }));
      for (const from of paused) await Promise.all(tokens.map(token => add(token, from, 1, runsFrom(from))));
      await Promise.all(tokens.map(token => add(token, midnight, 1380)));
    },
  },
  'questions about 100,000 entries of study': {
    accounts: 5,
    prepare: addMuchStudy,
    act: (address, tokens) => {
      const body = JSON.stringify({ message: 'تا حالا به تفکیک هر درس چقدر خوندم؟' });
      const ask = (token: string) => post(`${address}/api/v1/tavik/chat`, body, bearer(token));
      return Promise.all(tokens.flatMap(token => times(10, () => ask(token))));
    },
  },
  'questions with a word of danger, 900 at a time': {
    accounts: 1,
    act: (address, [token = '']) => {
      const body = JSON.stringify({ message: `${'درس '.repeat(200)} خودکشی` });
      return Promise.all(times(900, () => post(`${address}/api/v1/tavik/chat`, body, bearer(token))));
    },
  },
  'long answers, 300 at a time': {
    accounts: 1,
    prepare: addLongEvents,
    act: (address, [token = '']) =>
      Promise.all(times(300, () => ask(address + longEvents, { headers: bearer(token) }))),
  },
  'long answers that nobody reads': {
    accounts: 5,
    prepare: addLongEvents,
    async act(address, tokens) {
      for (const token of tokens) {
        for (let count = 0; count < 80; count++) {
          const headers = { ...bearer(token), 'accept-encoding': 'identity' };
          get(address + longEvents, { headers, agent: false }, reply => reply.pause()).on('error', () => {});
        }
      }
      await sleep(5000);
    },
  },
  'pictures of 50 megapixels': {
    accounts: 5,
    act: async (address, tokens) => {
      const blank = { width: 7000, height: 7000, channels: 3, background: '#2563EB' } as const;
      largePicture ??= await sharp({ create: blank }).png().toBuffer();
      await Promise.all(tokens.map(token => upload(address, token, largePicture!)));
    },
  },
  'pictures of 6 megabytes, 90 at a time': {
    accounts: 5,
    act: (address, tokens) => {
      const noPicture = Buffer.alloc(6_000_000, 'x');
      return Promise.all(tokens.flatMap(token => times(18, () => upload(address, token, noPicture))));
    },
  },
};

const [name, address, ...tokens] = process.argv.slice(2);
if (address) await keepUp(attacks[name!]!, address, tokens);
else await compare(name ? [name] : Object.keys(attacks));

async function compare(names: string[]) {
  const clientFolder = mkdtempSync(join(tmpdir(), 'bench-client-'));
  writeFileSync(join(clientFolder, 'index.html'), '<!doctype html><title>کتاوو</title>');
  writeFileSync(join(clientFolder, 'main.js'), 'start();'.repeat(1000));
  const { sql, server, request, listen, end } = await startBenchmark(clientFolder);
  const own = await listen();
  const asked = [
    () => request('GET', '/study/stats/today'),
    () => server.inject('/main.js'),
    () => server.inject({ url: '/api/v1/app/config', headers: visitor }), // from the attackers' network
  ];
  /** How long a student waits for all of these, again and again until the time is over. */
  const measure = async (duration: number) => {
    const taken: number[] = [];
    let longest = 0;
    for (const end = performance.now() + duration; performance.now() < end; await sleep(PAUSE)) {
      const start = performance.now();
      for (const act of asked) {
        const before = performance.now();
        const { statusCode, body } = await act();
        longest = Math.max(longest, performance.now() - before);
        if (statusCode !== 200) throw new Error(body);
      }
      taken.push(performance.now() - start);
    }
    return { median: taken.sort((one, other) => one - other)[taken.length >> 1]!, longest };
  };
  await measure(IDLE);
  let isFair = true;
  for (const attack of names) {
    const { accounts, prepare } = attacks[attack]!;
    const userIds = await addUsers(sql, accounts);
    await prepare?.(sql, userIds);
    console.log(`\n${attack}`);
    const idle = await measure(IDLE);
    const given = userIds.map(userId => new AccessTokens(SECRET).create({ userId, sessionId: '' }));
    const attacker = fork(import.meta.filename, [attack, own, ...given]);
    const [said] = (await Promise.race([once(attacker, 'message'), once(attacker, 'exit')])) as unknown[];
    if (said !== 'begun') throw new Error('The attack ended early.');
    const busy = await measure(ATTACK);
    attacker.kill();
    await once(attacker, 'exit');
    await sleep(SETTLING);
    const ratio = busy.median / idle.median;
    const memory = Math.round(process.memoryUsage().rss / 1024 ** 2);
    const waits = `${busy.median.toFixed(1)} ms instead of ${idle.median.toFixed(1)}, ${busy.longest.toFixed(0)} at most`;
    console.log(`${ratio.toFixed(1)} times as long: ${waits}; ${memory} MB of memory`);
    isFair &&= ratio <= LIMIT && busy.longest <= LONGEST_WAIT;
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

function addLongEvents(sql: Sql, userIds: string[]) {
  return sql`
    insert into calendar.events (user_id, title, start_at, end_at, is_all_day, notes, reminder_minutes, color)
    select user_id, n, start_at, start_at + interval '1 hour', false, repeat('ن', 5000), 0, ''
    from unnest(${userIds}::uuid[]) user_id, generate_series(1, 900) n,
      lateral (select timestamptz '2026-02-01' + n * interval '1 hour' as start_at) hours`;
}

/** Each of another subject. */
async function addMuchStudy(sql: Sql, userIds: string[]) {
  await sql`
    insert into study.ledger (user_id, day, entry_id, timed, subject_name, started_at, ended_at, seconds)
    select user_id, day, gen_random_uuid(), true, 'درس ' || day || n, day, day + interval '2 minutes', 120
    from unnest(${userIds}::uuid[]) user_id, generate_series(1, 2000) ago, generate_series(1, 50) n,
      lateral (select now()::date - ago as day) days`;
  await sql`insert into study.totals (user_id, minutes) select unnest(${userIds}::uuid[]), 200000`;
}

function upload(server: string, token: string, picture: Buffer) {
  const body = new FormData();
  body.append('file', new Blob([new Uint8Array(picture)]), 'picture.png');
  return ask(`${server}/api/v1/identity/profile/cover`, { method: 'POST', headers: bearer(token), body });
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

/** With frames of nothing but separators, or many times the same call. */
function connect(server: string, token: string, call?: string) {
  const socket = new WebSocket(`${server.replace('http', 'ws')}/hubs/notifications?access_token=${token}`);
  socket.on('error', () => undefined);
  socket.on('open', () => {
    socket.send('{"protocol":"json","version":1}\u001e');
    if (call) socket.pause();
    for (const message of call ? times(17, () => call) : ['\u001e'.repeat(65_000)]) socket.send(message);
  });
}
