/*
 * Signs up students from ten endless loops, kills the server in the middle of that, starts it
 * again and checks that each refresh token it had handed out still works for the same phone
 * number.
 */
import { expect } from '@playwright/test';
import { test } from './own-server';
import { newStudent } from './student';

test('a server killed in the middle of writes starts again with all that it had confirmed', async ({
  request,
  server,
}) => {
  const post = (path: string, data: object) => request.post(`/api/v1/identity/${path}`, { data });
  const readCode = async (phone: string) => {
    const reply = await request.get(`/api/controls/sms/${phone}`);
    const { data } = (await reply.json()) as { data: { text: string }[] };
    // The code is the last six characters of the newest message.
    return data.at(-1)!.text.slice(-6);
  };

  const confirmed: { phone: string; refreshToken: string }[] = [];
  const signUp = async () => {
    const student = newStudent();
    const { phone } = student;
    await post('register', student);
    await post('otp/send', { phone });
    const reply = await post('otp/verify', { phone, code: await readCode(phone) });
    const { data } = (await reply.json()) as { data: { refreshToken: string } };
    // Noted only after the server has answered, so a sign-up cut off by the kill is not expected
    // back.
    confirmed.push({ phone, refreshToken: data.refreshToken });
  };
  const signUpForEver = async () => {
    // Ends by the error of a request that finds no server.
    for (;;) await signUp();
  };
  const crowd = Array.from({ length: 10 }, signUpForEver);
  // Set up before the kill, so that the failing loops count as handled.
  const ended = Promise.allSettled(crowd);
  await expect.poll(() => confirmed.length, { timeout: 60_000 }).toBeGreaterThan(10);
  await server.end('SIGKILL');
  await ended;

  await server.start();
  for (const { phone, refreshToken } of confirmed) {
    const reply = await post('refresh', { token: refreshToken });
    expect(await reply.json()).toMatchObject({ success: true, data: { user: { phone } } });
  }
});
