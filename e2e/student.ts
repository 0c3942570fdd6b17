import type { Page } from '@playwright/test';
import { controls } from './controls';

let count = 0;
const run = Date.now() % 1_000_000;

export function newStudent(firstName = 'سارا') {
  const phone = `09${String(run).padStart(6, '0')}${String(++count).padStart(3, '0')}`;
  return { firstName, lastName: 'کریمی', phone, password: 'correct horse 1' };
}

/** A new student, signed in on this page. */
export async function signUp(page: Page, firstName?: string) {
  const student = newStudent(firstName);
  const { phone } = student;
  const post = async (path: string, data: object) => {
    const headers = { 'X-Auth-Mode': 'cookie' };
    const reply = await page.request.post(`/api/v1/identity/${path}`, { data, headers });
    if (!reply.ok()) throw new Error(`${path}: ${await reply.text()}`);
  };
  await post('register', student);
  await post('otp/send', { phone });
  await post('otp/verify', { phone, code: await controls(page).readCode(phone) });
  await page.goto('/home');
  return student;
}

/** Stands on every screen of a student who is signed in. */
export function ownLink(page: Page, firstName = 'سارا') {
  return page.getByRole('link', { name: `پروفایل ${firstName}` });
}
