/*
 * Tests what surrounds every route: headers, envelopes, limits on bodies, trust in proxies, and
 * how connections and the server end. Some tests start a whole server with its database and sign
 * students up. Others build a bare api, add one open route and need no database. Those mostly
 * inject requests without a network, and the one about shutting down writes to a raw socket to
 * decide when each part of a request arrives.
 */
import { once } from 'node:events';
import { type AddressInfo, connect as netConnect } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { untilLocked } from '../test/locks';
import { startServer } from '../test/server';
import { createApi } from './api';
import { connect } from './database';
import { AccessTokens } from './tokens';
import { UserLimits } from './user-limits';

/** Without any routes. */
const startApi = (trustedProxies?: string[]) =>
  createApi({
    sql: connect('postgres://nowhere'),
    tokens: new AccessTokens('test'),
    limits: new UserLimits(),
    ...(trustedProxies && { trustedProxies }),
  });

// One hook sets the policy for paths under `/api/`, and another adds `no-store` unless a reply has
// set its own `cache-control`.
test('no cache and no frame keeps what a student sees', async () => {
  const sara = await (await startServer()).signUp();
  const { headers } = await sara.get('/identity/me');
  expect(headers.get('cache-control')).toBe('no-store');
  expect(headers.get('content-security-policy')).toBe("default-src 'none';frame-ancestors 'none'");
});

test('says in one form what went well and what did not', async () => {
  const { send, signUp } = await startServer();
  const sara = await signUp();

  expect(await sara.get('/identity/me')).toMatchObject({
    status: 200,
    success: true,
    data: { firstName: 'سارا' },
    errorCode: null,
  });
  expect(await sara.post('/identity/login', { phone: '0912', password: 'correct horse 1' })).toMatchObject({
    status: 400,
    success: false,
    errorCode: 'System.Validation',
    errors: [{ field: 'phone', message: 'شماره موبایل ۱۱ رقم دارد و با ۰۹ شروع می‌شود.' }],
  });
  expect(await send('GET', '/identity/me')).toMatchObject({
    status: 401,
    errorCode: 'Identity.Unauthorized',
  });
  expect(await sara.get('/nowhere')).toMatchObject({ status: 404, success: false });
});

test('nested lists are refused before they are parsed, and brackets in a text are not counted', async () => {
  const { address, signUp } = await startServer();
  const { headers } = await signUp();
  // The spy still parses, and only records with what it was called.
  const parse = vi.spyOn(JSON, 'parse');
  const send = async (path: string, body: string) => {
    const type = { 'content-type': 'application/json' };
    return (
      await fetch(`${address}/api/v1${path}`, { method: 'POST', headers: { ...headers, ...type }, body })
    ).status;
  };
  // The third opening has an escaped quote as its key: a count that took it for the end of the
  // text would go wrong from there on. Repeated 3000 times they have 3000, 15,000 and 21,000
  // bytes, below the default `BODY_LIMIT` of 32,768, so it is the nesting that brings the 413.
  for (const opening of ['[', '{"a":', '[{"\\"":']) {
    const body = opening.repeat(3000);
    expect(await send('/identity/login', body)).toBe(413);
    expect(await send('/planning/todos', body)).toBe(413);
    // The matcher compares whole lists of arguments, so a call with a second one needs a check of
    // its own.
    expect(parse).not.toHaveBeenCalledWith(body, expect.anything());
    expect(parse).not.toHaveBeenCalledWith(body);
  }
  // As JSON each quote gets a backslash, which makes 5 times 6000, or 30,000 letters, still within
  // the default limit. The backslash at the end is doubled, so the quote after it does close the
  // text.
  const content = '[{",'.repeat(6000) + '\\';
  expect(await send('/knowledge/notes', JSON.stringify({ title: 'حد', content }))).toBe(200);
});

test('a body of unknown length is refused, as it may come in thousands of pieces', async () => {
  const api = await startApi();
  api.post('/api/seen', { config: { open: true } }, () => 'yes');
  const headers = { 'transfer-encoding': 'chunked' };
  // The route is open and exists, so only the `transfer-encoding` header can be what is refused.
  expect((await api.inject({ method: 'POST', url: '/api/seen', headers })).statusCode).toBe(411);
});

test('whoever is still asking while the server ends gets an answer', async () => {
  const api = await startApi();
  api.get('/api/seen', { config: { open: true } }, () => 'yes');
  await api.listen();
  const socket = netConnect((api.server.address() as AddressInfo).port).setEncoding('utf8');
  const request = 'GET /api/seen HTTP/1.1\r\nHost: localhost\r\n';
  // One whole request, and a second that lacks the blank line at its end. The connection is
  // therefore not idle when the server begins to close.
  socket.write(`${request}\r\n${request}`);
  await once(socket, 'data');
  // Not awaited yet, as the second request still has to be completed.
  const closed = api.close();
  // The last line break may only follow once the server has stopped listening, or the test would
  // show nothing about closing.
  await expect.poll(() => api.server.listening).toBe(false);
  socket.write('\r\n');
  // The 200 depends on `return503OnClosing: false`, and the `connection: close` comes from the
  // hook in `endWithin`.
  expect(await once(socket, 'data')).toEqual([
    expect.stringMatching(/^HTTP\/1.1 200 [^]*connection: close/i),
  ]);
  await closed;
});

test('a database that breaks off is away, and no fault of ours', async () => {
  const api = await startApi();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  // The error carries no status, so `statusOf` goes by its code, which `UNAVAILABLE` matches.
  // Otherwise it would be a 500.
  api.get('/api/seen', { config: { open: true } }, () => {
    throw Object.assign(new Error('read ECONNRESET'), { code: 'ECONNRESET', syscall: 'read' });
  });
  expect((await api.inject('/api/seen')).statusCode).toBe(503);
});

test('whoever hangs up before the answer to a save leaves no error in the log', async () => {
  const { signUp, sql, address, close } = await startServer();
  const { headers, post } = await signUp();
  const { data } = await post<{ id: string }>('/knowledge/notes', { title: 'حد', content: '' });
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const leaving = new AbortController();
  await sql.begin(async tx => {
    // Holds the save back until this transaction ends, so that the client can leave in the middle
    // of it.
    await tx`lock table knowledge.notes`;
    const saving = fetch(`${address}/api/v1/knowledge/notes/${data!.id}`, {
      method: 'PUT',
      headers: { ...headers, 'content-type': 'application/json' },
      body: JSON.stringify({ title: 'حد', content: 'پیوستگی '.repeat(1000) }),
      signal: leaving.signal,
    });
    await untilLocked(sql);
    leaving.abort();
    await expect(saving).rejects.toThrow();
    expect((await fetch(`${address}/health`)).ok).toBe(true); // the server has heard of it before this
  });
  // Closing first lets an error that comes late still reach the log before it is checked.
  await close();
  expect(log).not.toHaveBeenCalled();
});

// The request comes from a neighbour that only the second row trusts. In the first row its headers
// are ignored, and its own address and plain http count. In the second both inner addresses are
// trusted, so the search from the right ends at the outer one, and the forwarded protocol counts
// too.
test.each([
  { trusted: ['loopback'], ip: '10.0.0.9', protocol: 'http' },
  { trusted: ['10.0.0.0/8'], ip: '203.0.113.7', protocol: 'https' },
])('believes only the proxies $trusted', async ({ trusted, ...seen }) => {
  const api = await startApi(trusted);
  api.get('/api/seen', { config: { open: true } }, async ({ ip, protocol }) => ({ ip, protocol }));
  const ask = async (forwarded: string) => {
    const headers = { 'x-forwarded-for': forwarded, 'x-forwarded-proto': 'https' };
    return (await api.inject({ url: '/api/seen', remoteAddress: '10.0.0.9', headers })).json<object>();
  };
  expect(await ask('203.0.113.7, 10.0.0.3')).toMatchObject({ data: seen });
  // Only where the header is believed does the long text become `request.ip`, which then fails
  // `isIP` and gets a 400.
  if (seen.protocol === 'https') {
    expect(await ask('x'.repeat(9000))).toMatchObject({ errorCode: 'System.BadRequest' });
  }
});
