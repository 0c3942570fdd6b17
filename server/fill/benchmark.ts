// Measures the requests of every main screen with 1,000 and with 100,000 students, how many of them a second the
// server answers, and what memory 5,000 live connections take. Give other numbers behind it to try it small.
import Fastify from 'fastify';
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { Agent, get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { tehranDayKey } from '#contract/rules/tehran-day';
import { connect, openDatabase } from '../core/database';
import { migrate } from '../core/migrations';
import { socketFolderOf } from '../core/local-postgres';
import { AccessTokens } from '../core/tokens';
import { createServer } from '../server';
import { subsystems } from '../subsystems';
import { fill } from './fill';

/**
 * Both processes use it, so the tokens that the parent makes are accepted by the server without
 * any sign-in.
 */
const SECRET = 'bench';
const RUNS = 60;
/**
 * Both the loops that ask under load and the sockets they share, so no request waits for a socket.
 */
const AT_ONCE = 32;
const LOAD = 3000;
/**
 * In the order few, many, connections. The first must be at least 10, as the measuring takes turns
 * among ten students, and the second larger than the first. The serving process reads words here
 * instead and uses none of these.
 */
const [FEW = 1000, MANY = 100_000, CONNECTIONS = 5000] = process.argv.slice(2).map(Number);

const now = new Date();
const day = tehranDayKey(now);
const screens: Record<string, string[]> = {
  home: [
    '/study/stats/today',
    '/gamification/progress',
    `/study/activities?date=${day}`,
    '/study/sessions?page=1&pageSize=20',
    '/content/magnets',
    '/notifications',
  ],
  analytics: [
    '/analytics/stats',
    '/analytics/heatmap',
    '/analytics/weekly-trend?weeks=12',
    '/analytics/rhythm?days=90',
  ],
  calendar: [`/calendar/events?from=${day}T00:00:00Z&to=${day}T23:00:00Z`],
  planner: ['/planning/todos'],
  notes: ['/knowledge/notes', '/knowledge/decks'],
  rooms: ['/rooms/v2', '/rooms'],
  arena: [
    '/leaderboard/users/window?period=week&metric=xp&top=15&above=3&below=2',
    '/leaderboard/rooms',
    '/challenges/mine',
  ],
  people: [`/identity/users/search?q=${encodeURIComponent('سارا')}`, '/identity/users/explore'],
  profile: ['/identity/me', '/referral/me'],
  coach: ['/tavik/suggestions', '/tavik/report?days=30'],
};

// The parent forks this same module with `serve` and the folder, so one file plays both parts.
if (process.argv[2] === 'serve') await serve(process.argv[3]!);
else await compare();

/** The server and, beside it, the barest one that asks the database too, in a process of their own. */
async function serve(folder: string) {
  // Reaches the database that the parent has opened in this folder.
  const sql = connect({ socketFolder: socketFolderOf(join(folder, 'postgres')) });
  const server = await createServer({ sql, tokenSecret: SECRET, dataFolder: folder, now: () => new Date() });
  const bare = Fastify();
  bare.get('/', async () => (await sql`select xp, minutes from study.totals limit 1`)[0]);
  // Whatever the message says, the answer is the resident memory of this process in megabytes. The
  // parent's own memory and its client sockets stay out of the figure.
  process.on('message', () => process.send!(process.memoryUsage.rss() / 1e6));
  // Sent once both listen, so the parent, which waits for it, never asks too early.
  process.send!([await server.listen(), await bare.listen()]);
}

async function compare() {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const { sql, close } = await openDatabase(undefined, join(folder, 'postgres'));
  const names = subsystems.map(({ name }) => name);
  await migrate(sql, names);
  const students = await fill(sql, FEW, now);
  const server = fork(import.meta.filename, ['serve', folder]);
  // The outer brackets take the arguments of the event, the inner ones the two addresses in the
  // order they were sent.
  const [[address, bare]] = (await once(server, 'message')) as [[string, string]];

  const tokens = new AccessTokens(SECRET);
  const tokenOf = (userId: string) => tokens.create({ userId, sessionId: '' });
  // Connections are reused, so the times are not mostly those of opening new ones.
  const agent = new Agent({ keepAlive: true, maxSockets: AT_ONCE });
  const ask = (url: string, student: string) =>
    new Promise<void>((resolve, reject) => {
      get(url, { agent, headers: { authorization: `Bearer ${tokenOf(student)}` } }, reply => {
        // An error page would be quick and flatter the figures, so any other status ends the
        // benchmark.
        if (reply.statusCode !== 200) reject(new Error(`${url}: ${reply.statusCode}`));
        // The body has to be read even though nobody needs it: otherwise `end` never comes and the
        // socket is not free for the next request.
        reply.resume().on('end', resolve);
      }).on('error', reject);
    });

  /** The median of one after the other, in milliseconds. */
  const measure = async (path: string) => {
    const times: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      const start = performance.now();
      // Ten students take turns, six runs each, so that no single account decides the figure.
      await ask(`${address}/api/v1${path}`, students[run % 10]!);
      times.push(performance.now() - start);
    }
    // Of 60 sorted times this is the one at index 30, so a few slow outliers do not count.
    return times.sort((one, other) => one - other)[RUNS >> 1]!;
  };
  const measureAll = async () => {
    const times = new Map<string, number>();
    for (const path of Object.values(screens).flat()) times.set(path, await measure(path));
    return times;
  };
  /** Requests a second. */
  const load = async (urls: string[]) => {
    let asked = 0;
    const askOn = async () => {
      while (asked < LOAD) {
        // Nothing is awaited between the check and this step, so the loops share the counter
        // without asking more than LOAD times in all.
        const turn = asked++;
        // Goes round the addresses and the students by the same number, which mixes a screen's
        // requests evenly.
        await ask(urls[turn % urls.length]!, students[turn % students.length]!);
      }
    };
    const start = performance.now();
    await Promise.all(Array.from({ length: AT_ONCE }, askOn));
    return (LOAD / (performance.now() - start)) * 1000;
  };

  await measureAll(); // the first ones are slow
  const few = await measureAll();
  // Adds only the difference, 99,000 by default, to the students already there. The list grows
  // too, so the later loads spread over all of them.
  students.push(...(await fill(sql, MANY - FEW, now)));
  // After so many new rows the planner needs fresh statistics, or the second figures would show
  // poor plans rather than the size.
  await sql`vacuum analyze`;
  // Thrown away like the first round, as the caches hold little of the new rows yet.
  await measureAll();
  const many = await measureAll();
  console.log(`${FEW} and ${MANY} students, in milliseconds:`);
  for (const [path, before] of few) {
    const after = many.get(path)!;
    console.log(
      `${path.slice(0, 50).padEnd(52)} ${before.toFixed(1).padStart(6)} ${after.toFixed(1).padStart(6)}  ${(after / before).toFixed(1)} times`,
    );
  }

  // The result is dropped; this only warms the route up, so that the yardstick is not too low.
  await load([bare]);
  const most = await load([bare]);
  console.log(`A bare route with one query: ${Math.round(most)} requests a second. As a share of it:`);
  for (const [screen, paths] of Object.entries(screens)) {
    const reached = await load(paths.map(path => `${address}/api/v1${path}`));
    // If the bare route reaches 4000 a second and a screen 1000, this prints 0.25.
    console.log(`${screen.padEnd(12)} ${(reached / most).toFixed(2)}`);
  }

  const sockets: WebSocket[] = [];
  // Opens them a hundred at a time, so the server is not met by all at once. The number is rounded
  // up: 250 become 300, which is why the last line prints the real count.
  for (let start = 0; start < CONNECTIONS; start += 100) {
    const some = Array.from({ length: 100 }, (_, index) => {
      const token = tokenOf(students[(start + index) % students.length]!);
      const socket = new WebSocket(
        `${address.replace('http', 'ws')}/hubs/notifications?access_token=${token}`,
      );
      // The handshake of SignalR's JSON protocol, whose messages end with this separator.
      socket.on('open', () => socket.send('{"protocol":"json","version":1}\x1e'));
      return socket;
    });
    // A connection counts once the server has sent it something, not when it has merely opened.
    await Promise.all(some.map(socket => once(socket, 'message')));
    sockets.push(...some);
  }
  server.send('memory');
  const [memory] = (await once(server, 'message')) as [number];
  console.log(`${sockets.length} live connections: the server takes ${Math.round(memory)} MB.`);

  for (const socket of sockets) socket.terminate();
  // The server has to be gone before the database closes, and the database before its folder is
  // removed.
  server.kill();
  await once(server, 'exit');
  await close();
  rmSync(folder, { recursive: true });
  process.exit();
}
