import { expect, test } from 'vitest';
import { startServer } from '../test/server';
import { createApi } from './api';
import { AccessTokens } from './tokens';
import { UserLimits } from './user-limits';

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

test.each([
  { trusted: ['loopback'], ip: '10.0.0.9', protocol: 'http' },
  { trusted: ['10.0.0.0/8'], ip: '203.0.113.7', protocol: 'https' },
])('believes only the proxies $trusted', async ({ trusted, ...seen }) => {
  const api = await createApi({
    tokens: new AccessTokens('test'),
    limits: new UserLimits(),
    trustedProxies: trusted,
  });
  api.get('/api/seen', { config: { open: true } }, async ({ ip, protocol }) => ({ ip, protocol }));
  const ask = async (forwarded: string) => {
    const headers = { 'x-forwarded-for': forwarded, 'x-forwarded-proto': 'https' };
    return (await api.inject({ url: '/api/seen', remoteAddress: '10.0.0.9', headers })).json<object>();
  };
  expect(await ask('203.0.113.7, 10.0.0.3')).toMatchObject({ data: seen });
  if (seen.protocol === 'https') {
    expect(await ask('x'.repeat(9000))).toMatchObject({ errorCode: 'System.BadRequest' });
  }
});
