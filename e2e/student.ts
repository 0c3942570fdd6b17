import type { Page } from '@playwright/test';

let count = 0;
const run = Date.now() % 1_000_000;

/** A new student, signed in on this page. */
export async function signUp(page: Page, firstName = 'سارا') {
  const phone = `09${String(run).padStart(6, '0')}${String(++count).padStart(3, '0')}`;
  const student = { firstName, lastName: 'کریمی', phone, password: 'correct horse 1' };
  for (const step of ['register', 'login']) {
    const reply = await page.request.post(`/api/v1/identity/${step}`, { data: student });
    if (!reply.ok()) throw new Error(`${step}: ${await reply.text()}`);
  }
  await page.goto('/home');
  return student;
}
