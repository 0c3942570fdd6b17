import type { Page } from '@playwright/test';
import { randomInt } from 'node:crypto';
import type { RegistrationReceipt, SessionPayload } from '#contract/identity';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { ActivityRequest } from '#contract/study';
import { controls } from './controls';

type Headers = Record<string, string>;

/** Leaves the session with the browser that asks. */
const inCookie = { 'X-Auth-Mode': 'cookie' };

let count = 0;
// Not by the clock, as workers start at the same moment; and 0989… reads as the country's code.
const run = randomInt(890_000);

export function newStudent(firstName = 'سارا') {
  const phone = `09${String(run).padStart(6, '0')}${String(++count).padStart(3, '0')}`;
  return { firstName, lastName: 'کریمی', phone, password: 'correct horse 1' };
}

/** A new student, signed in on this page, which the test then opens where it likes. */
export async function signUp(page: Page, firstName?: string) {
  const { student, data } = await openAccount(page, firstName, inCookie);
  // Nothing that nobody asked for comes in between: today's prompt has been, and a username has time until tomorrow.
  await page.addInitScript(() => {
    localStorage.setItem('ketavo_prompt_last_shown', String(Date.now()));
    localStorage['ketavo_username_prompt_at'] ??= String(Date.now() + 86_400_000);
  });
  await keepUser(page, data);
  return student;
}

/** A new student whose device is not seen here. */
export async function signUpElsewhere(page: Page, firstName?: string) {
  return (await openAccount(page, firstName)).student;
}

async function openAccount(page: Page, firstName?: string, headers?: Headers) {
  const student = newStudent(firstName);
  const { phone } = student;
  const { data: receipt } = await post<RegistrationReceipt | null>(page, 'register', student, headers);
  await post(page, 'otp/send', { phone }, headers);
  const code = await controls(page).readCode(phone);
  const { data } = await post<SessionPayload>(page, 'otp/verify', { phone, code, ...receipt }, headers);
  return { data, student: { ...student, headers: { authorization: `Bearer ${data.accessToken}` } } };
}

/** The same student on this page of another device. */
export async function signIn(page: Page, { phone, password }: { phone: string; password: string }) {
  const { data } = await post<SessionPayload>(page, 'login', { phone, password }, inCookie);
  await keepUser(page, data);
}

/** As the form for signing in leaves the device: it knows who is there, however late the server says so again. */
async function keepUser(page: Page, { user }: SessionPayload) {
  await page.goto('/version.json'); // the storage opens to pages of this address only, and this one loads at once
  await page.evaluate(user => localStorage.setItem('ketavo_user', JSON.stringify(user)), user);
}

async function post<T>(page: Page, path: string, data: object, headers: Headers = {}) {
  const reply = await page.request.post(`/api/v1/identity/${path}`, { data, headers });
  if (!reply.ok()) throw new Error(`${path}: ${await reply.text()}`);
  return (await reply.json()) as { data: T };
}

/** Logs study by timer that ended now, or so many minutes ago, as another device of the student would. */
export async function logElsewhere(
  page: Page,
  { headers }: { headers: Record<string, string> },
  { minutes = 1, ago = 0, subjectName }: { minutes?: number; ago?: number; subjectName?: string },
) {
  const now = await controls(page).readClock();
  const end = new Date(now.getTime() - ago * 60_000);
  const start = new Date(end.getTime() - minutes * 60_000);
  const data: ActivityRequest = {
    subjectName,
    activityType: 'learning',
    durationMinutes: minutes,
    date: tehranDayKey(start),
    startedAt: start.toISOString(),
    endedAt: end.toISOString(),
    source: 1,
  };
  const reply = await page.request.post('/api/v1/study/activities', { data, headers });
  if (!reply.ok()) throw new Error(await reply.text());
}

/** Stands on every screen of a student who is signed in. */
export function ownLink(page: Page, firstName = 'سارا') {
  return page.getByRole('link', { name: `پروفایل ${firstName}` });
}
