import { expect, test } from 'vitest';
import { startServer } from '../test/server';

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
