/*
 * Tests what concerns the server as a whole: maintenance, the figures for visitors, health, the
 * log and the door for tests. Each test starts servers of its own, and where two servers or an
 * outage matter, it creates the database first and passes it in. Much of the state is written
 * straight into the tables, so the tests also show that servers take up changes that did not come
 * through them.
 */
import { expect, inject, onTestFinished, test, vi } from 'vitest';
import type { AppConfig, LandingStats } from '#contract/app';
import { connect } from '../core/database';
import { createDatabase, startServer } from '../test/server';

test('during maintenance every server answers only what the app must know', async () => {
  const database = await createDatabase();
  // Two servers on one database: the change is made through the connection of one, and the
  // requests go to the other.
  const [one, other] = [await startServer(database), await startServer(database)];
  const sara = await other.signUp();
  await one.sql`update app.config set maintenance = true, maintenance_message = 'تا ساعت ده'`;

  const refusal = { status: 503, errorCode: 'System.Maintenance', message: 'تا ساعت ده' };
  // The news reaches a server a moment after the update, so the request is repeated until the
  // refusal comes.
  await vi.waitFor(async () => expect(await sara.get('/identity/me')).toMatchObject(refusal));
  expect(await other.send('POST', '/identity/refresh')).toMatchObject(refusal);
  expect(await other.send<AppConfig>('GET', '/app/config')).toMatchObject({
    status: 200,
    data: { maintenance: { enabled: true, message: 'تا ساعت ده' }, features: { rooms: { voice: true } } },
  });

  await one.sql`update app.config set maintenance = false`;
  await vi.waitFor(async () => expect(await sara.get('/identity/me')).toMatchObject({ status: 200 }));
});

test('the figures for visitors are counted, anew after ten minutes', async () => {
  let time = new Date('2026-03-12T12:00:00Z');
  const server = await startServer(undefined, () => time);
  const figures = async () => {
    // Runs the jobs that are due by the test's clock, so the figures are counted only when their
    // time has come.
    await server.runDueJobs();
    return (await server.send<LandingStats>('GET', '/app/landing-stats')).data;
  };
  expect(await figures()).toEqual({ learners: 0, studying: 0, studyMinutes: 0, achievements: 0, rating: 0 });

  const [sara, reza] = [await server.signUp(), await server.signUp()];
  const { sql } = server;
  // Reza's 59 minutes and 399 XP, just short of round numbers, add nothing to the achievements.
  const totals = [
    { userId: sara.id, minutes: 6000, xp: 400, streak: 7, lastDay: '2026-03-11' },
    { userId: reza.id, minutes: 59, xp: 399, streak: 100, lastDay: '2026-03-10' },
  ];
  await sql`insert into study.totals ${sql(totals)}`;
  await sql`insert into profile.follows values (${reza.id}, ${sara.id}, true)`;
  await sql`update identity.users set status = 2 where id = ${reza.id}`;
  await sql`update app.config set rating = 4.7`;
  // The clock has not moved, so the earlier count still stands in spite of the new rows.
  expect(await figures()).toMatchObject({ learners: 0 });

  time = new Date('2026-03-12T12:10:00Z');
  // Sara's three for hours, two for her streak, and one for level five.
  expect(await figures()).toEqual({
    learners: 1,
    studying: 0,
    studyMinutes: 6059,
    achievements: 6,
    rating: 4.7,
  });
});

test('is healthy as long as it reaches its database', async () => {
  const database = await createDatabase();
  const { address } = await startServer(database);
  const health = async () => (await fetch(`${address}/health`)).status;
  expect(await health()).toBe(200);

  // The outage makes the server log errors, which would clutter the output of the tests.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const admin = connect({ socketFolder: inject('socketFolder') });
  // New connections are forbidden before the open ones are ended; the other way round the server
  // could connect again at once and stay healthy.
  await admin.unsafe(`alter database "${database}" allow_connections false`);
  await admin`select pg_terminate_backend(pid) from pg_stat_activity where datname = ${database}`;
  expect(await health()).toBe(503);
  await admin.unsafe(`alter database "${database}" allow_connections true`);
  // The server has to find its way back without a restart, which may take more than one try.
  await expect.poll(health).toBe(200);
  await admin.end();
  log.mockRestore();
});

test('logs a line for each request, and nothing that is private', async () => {
  const lines: string[] = [];
  // Keeps each line instead of printing it. The result is true, as it is for a write that the
  // stream took in full.
  const output = vi.spyOn(process.stdout, 'write').mockImplementation(line => lines.push(String(line)) > 0);
  onTestFinished(() => output.mockRestore());
  const server = await startServer(undefined, undefined, false, { logFormat: 'json' });
  const sara = await server.signUp();
  await sara.get('/identity/me?access_token=secret');
  await server.send('POST', '/identity/otp/check', { body: { phone: '09121234567', code: '246810' } });
  await server.send('GET', '/referral/code/SECRET');
  // With one row already there for this phone, the index is meant to make storing another fail,
  // which brings about the 500 below.
  await server.sql`create unique index on identity.codes (phone)`;
  await server.sql`insert into identity.codes values ('09121234567', 'Login', 'hash', 0, now())`;
  const failed = { phone: '09121234567', purpose: 'ResetPassword' };
  expect(await server.send('POST', '/identity/otp/send', { body: failed })).toMatchObject({ status: 500 });

  // Four requests follow the sign-up: me, the check of a code, the referral code and the failed
  // sending. Their lines may come after the replies, hence the wait.
  await vi.waitFor(() => expect(lines.filter(line => line.includes('"msg":"request"'))).toHaveLength(4));
  // The time is set to 0 because its digits could by chance hold one of the numbers that must not
  // appear.
  const requests = lines.map(line => ({ ...(JSON.parse(line) as object), time: 0 }));
  expect(requests).toContainEqual(
    expect.objectContaining({ method: 'GET', route: '/api/v1/identity/me', status: 200, userId: sara.id }),
  );
  expect(requests).toContainEqual(expect.objectContaining({ msg: 'A request failed.', level: 50 }));
  // Ignores case, so it finds the token in the query as well as the code in the path. For the
  // phone, its last seven digits are enough.
  expect(JSON.stringify(requests)).not.toMatch(/secret|1234567|246810/i);
});

// The door answers only if it was opened and the caller is local. Otherwise it gives 404, as an
// address that does not exist would.
test.each([
  { opened: false, from: '127.0.0.1', status: 404 },
  { opened: true, from: '203.0.113.9', status: 404 },
  { opened: true, from: '127.0.0.1', status: 200 },
])('the door for tests, opened: $opened, answers $from with $status', async ({ opened, from, status }) => {
  const { address } = await startServer(undefined, undefined, opened);
  // The request itself comes from this machine; x-forwarded-for gives the caller's address that
  // the server goes by.
  const reply = await fetch(`${address}/api/controls/feature`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-forwarded-for': from },
    body: JSON.stringify({ name: 'leaderboard', enabled: false }),
  });
  expect(reply.status).toBe(status);
});
