/*
 * Tests the waiting line both by hand, with places that join, take their turn and leave, and
 * through a whole server. There, unread answers, a locked table or sheer numbers keep one user or
 * network busy, while a request from elsewhere or of another kind must still get through.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { get, type IncomingMessage } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { untilLocked } from '../test/locks';
import { startServer } from '../test/server';
import { createApi } from './api';
import { serveClient } from './client';
import { connect } from './database';
import { ownLine, RequestLine } from './request-line';
import { SlotsOfEach } from './slots';
import { AccessTokens } from './tokens';
import { UserLimits } from './user-limits';

const preview = { title: '', description: '', picture: '' };

test('who does not read three large answers gets no fourth, and others do', async () => {
  const tokens = new AccessTokens('test');
  const api = await createApi({ sql: connect('postgres://nowhere'), tokens, limits: new UserLimits() });
  const asked: string[] = [];
  api.get('/api/large', ({ userId }) => {
    asked.push(userId);
    return Buffer.alloc(30_000_000); // more than the system keeps for a connection
  });
  const address = await api.listen();
  onTestFinished(() => api.close());
  const ask = (userId: string) => {
    const token = tokens.create({ userId, sessionId: '' });
    // Without a shared agent each request has its own connection, so an unread answer blocks no
    // other request on the way.
    return get(`${address}/api/large`, { headers: { authorization: `Bearer ${token}` }, agent: false });
  };
  const unread = [ask('sara'), ask('sara'), ask('sara')];
  // 'response' comes with the headers; the bodies stay unread, so these three answers have not
  // left and keep their places.
  const answers = (await Promise.all(unread.map(each => once(each, 'response')))) as [IncomingMessage][];
  const fourth = once(ask('sara'), 'response');
  await once(ask('reza'), 'response');
  // Reza asked after Sara's fourth request and is served, while hers has not reached the route:
  // the line is kept for each user apart.
  expect(asked).toEqual(['sara', 'sara', 'sara', 'reza']);
  // Reading one answer to its end frees a place, and the fourth request becomes the fifth entry in
  // `asked`.
  answers[0]![0].resume();
  await fourth;
  expect(asked).toHaveLength(5);
  for (const request of unread) request.destroy();
});

test('who has too many open is refused, until one has ended', async () => {
  const line = ownLine({ running: 1, open: 2 });
  const [first, second] = [line.join('sara'), line.join('sara')];
  await first.turn();
  const waiting = second.turn();
  // Waiting counts as open too: one runs and one waits, which makes two.
  expect(() => line.join('sara')).toThrow(expect.objectContaining({ status: 429 }));
  line.join('reza');
  first.leave();
  await waiting;
  // leave() lowers the count only in a promise callback. Awaiting the second turn lets that run,
  // so one is open and this join fits.
  line.join('sara');
});

test('a place that rests is not taken at once', async () => {
  const line = new RequestLine(new SlotsOfEach(1), 2, 60_000);
  const [first, second] = [line.join('a network'), line.join('a network')];
  await first.turn();
  const taken = vi.fn();
  void second.turn().then(taken);
  first.leave();
  // Pending promise callbacks run before this resolves, so without the rest the second turn would
  // have begun by now.
  await nextTurn();
  expect(taken).not.toHaveBeenCalled();
});

test('a school that opens the app at one moment gets every file and page, and nobody elsewhere waits for that', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'test-client-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'index.html'), '<title></title>');
  writeFileSync(join(folder, 'main.js'), 'start()');
  const tokens = new AccessTokens('test');
  const api = await createApi({ sql: connect('postgres://nowhere'), tokens, limits: new UserLimits() });
  serveClient(api, { folder, findOther: () => undefined, webUrl: '', previewOf: () => preview });
  const answered: string[] = [];
  const ask = async (url: string, remoteAddress: string) => {
    const { statusCode } = await api.inject({ url, remoteAddress });
    answered.push(remoteAddress);
    return statusCode;
  };
  const [school, home] = ['203.0.113.1', '198.51.100.1'];
  const asked = Array.from({ length: 3000 }, (_, index) => ask(index % 2 ? '/main.js' : '/home', school));
  // One refusal would add a second status to the set. Home asks last, as number 3001.
  expect(new Set(await Promise.all([...asked, ask('/home', home)]))).toEqual(new Set([200]));
  // In a single line for everybody home would come near the end; it must be among the first 1500
  // answered.
  expect(answered.indexOf(home)).toBeLessThan(asked.length / 2);
});

test('a school that registers at once keeps nobody there from anything else', async () => {
  const { sql, send } = await startServer();
  let registering: Promise<{ status: number }>[] = [];
  await sql.begin(async tx => {
    await tx`lock table identity.registrations`;
    // Kept for later instead of awaited here: the requests need the lock, which ends only with
    // this transaction, so awaiting them would never finish.
    registering = Array.from({ length: 12 }, (_, index) => {
      // Twelve requests share ten numbers, so two numbers register twice at once, and these must
      // succeed as well.
      const phone = `0935123456${index % 10}`;
      const body = { phone, password: 'correct horse 1', firstName: 'سارا', lastName: 'کریمی' };
      return send('POST', '/identity/register', { body });
    });
    await untilLocked(sql, 3);
    expect(await send('GET', '/app/config')).toMatchObject({ status: 200 });
  });
  for (const { status } of await Promise.all(registering)) expect(status).toBe(200);
});
