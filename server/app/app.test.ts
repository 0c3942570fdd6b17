import { expect, test, vi } from 'vitest';
import type { AppConfig } from '#contract/app';
import { createDatabase, startServer } from '../test/server';

test('during maintenance every server answers only what the app must know', async () => {
  const database = await createDatabase();
  const [one, other] = [await startServer(database), await startServer(database)];
  const sara = await other.signUp();
  await one.sql`update app.config set maintenance = true, maintenance_message = 'تا ساعت ده'`;

  const refusal = { status: 503, errorCode: 'System.Maintenance', message: 'تا ساعت ده' };
  await vi.waitFor(async () => expect(await sara.get('/identity/me')).toMatchObject(refusal));
  expect(await other.send('POST', '/identity/refresh')).toMatchObject(refusal);
  expect(await other.send<AppConfig>('GET', '/app/config')).toMatchObject({
    status: 200,
    data: { maintenance: { enabled: true, message: 'تا ساعت ده' }, features: { rooms: { voice: true } } },
  });

  await one.sql`update app.config set maintenance = false`;
  await vi.waitFor(async () => expect(await sara.get('/identity/me')).toMatchObject({ status: 200 }));
});

test.each([
  { opened: false, from: '127.0.0.1', status: 404 },
  { opened: true, from: '203.0.113.9', status: 404 },
  { opened: true, from: '127.0.0.1', status: 200 },
])('the door for tests, opened: $opened, answers $from with $status', async ({ opened, from, status }) => {
  const { address } = await startServer(undefined, undefined, opened);
  const reply = await fetch(`${address}/api/controls/feature`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-forwarded-for': from },
    body: JSON.stringify({ name: 'leaderboard', enabled: false }),
  });
  expect(reply.status).toBe(status);
});
