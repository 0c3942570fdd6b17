import { expect, test } from 'vitest';
import type { SessionPayload } from '#contract/identity';
import { startServer } from '../test/server';

const sara = { phone: '09121234567', password: 'correct horse 1', firstName: 'سارا', lastName: 'کریمی' };

test('signs in with the phone and password given at registration, in Persian digits too', async () => {
  const { send } = await startServer();
  const login = (phone: string, password: string) =>
    send<SessionPayload>('POST', '/identity/login', { body: { phone, password } });

  expect(await send('POST', '/identity/register', { body: sara })).toMatchObject({ status: 200 });
  expect(await send('POST', '/identity/register', { body: sara })).toMatchObject({ status: 409 });
  expect(await login(sara.phone, 'wrong horse 1')).toMatchObject({ status: 401, data: null });

  const { data } = await login('۰۹۱۲۱۲۳۴۵۶۷', sara.password);
  expect(data?.user).toMatchObject({ firstName: 'سارا' });
  const headers = { authorization: `Bearer ${data?.accessToken}` };
  expect(await send('GET', '/identity/me', { headers })).toMatchObject({ status: 200 });
});

test('forgives one lost refresh token, and ends the session when a copied one is used', async () => {
  const { send } = await startServer();
  const refresh = (cookie: string) => send('POST', '/identity/refresh', { headers: { cookie } });

  await send('POST', '/identity/register', { body: sara });
  const first = await send('POST', '/identity/login', { body: sara });
  const lost = await refresh(first.cookie);
  const second = await refresh(first.cookie);
  const third = await refresh(second.cookie);
  expect([lost.status, second.status, third.status]).toEqual([200, 200, 200]);
  expect(await refresh(lost.cookie)).toMatchObject({ status: 401 });
  expect(await refresh(third.cookie)).toMatchObject({ status: 401 });
});

test('lets nobody guess passwords for long', async () => {
  const { send } = await startServer();
  const guess = (phone: string) =>
    send('POST', '/identity/login', { body: { phone, password: 'a wrong one' } });
  for (let i = 0; i < 10; i++) expect(await guess('09121234567')).toMatchObject({ status: 401 });
  expect(await guess('09121234567')).toMatchObject({ status: 429, errorCode: 'System.TooManyRequests' });
  expect(await guess('09127654321')).toMatchObject({ status: 401 });
});
