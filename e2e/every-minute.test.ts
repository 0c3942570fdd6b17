/*
 * Runs random sequences of study steps against the real server and checks that no minute is lost
 * or counted twice. `RealServer` gives the simulation the server's API in the shape it expects,
 * for two students who sign up once and are kept for all sequences. What keeps the sequences apart
 * is therefore their dates. The compiler and the page globals are imported for their effects,
 * ahead of the client's code.
 */
import { type APIRequestContext, expect, test } from '@playwright/test';
import '@angular/compiler';
import '../client/src/app/features/timer/engine/testing/page-globals';
import fc from 'fast-check';
import { DAY_MS, tehranDayKeyPlus, tehranDayStart } from '#contract/rules/tehran-day';
import type { Activity, ActivityRequest, StoredActivity } from '#contract/study';
import {
  expectEveryMinuteOnce,
  randomSteps,
} from '../client/src/app/features/timer/engine/testing/random-steps';
import {
  type Student,
  type StudyServer,
  StudySimulation,
} from '../client/src/app/features/timer/engine/testing/study-simulation';
import { newStudent } from './student';

/** Half past nine in the evening in Tehran, years ago, as the server takes nothing that is still to come. */
const EVENING = tehranDayStart(tehranDayKeyPlus(new Date(), -3000)).getTime() + 21.5 * 3_600_000 + 13_000;
/**
 * `study` reads from the day before the start to two days after it. With 6 days between starts,
 * the first sequence reads days -1 to 2 and the second 5 to 8, so they never meet. Fifty sequences
 * span 300 of the 3000 days that lie before today.
 */
const DAYS_APART = 6;

type Headers = Record<string, string>;

/** The real server, where each sequence has days of its own. */
class RealServer implements StudyServer {
  constructor(
    private readonly request: APIRequestContext,
    private readonly headers: Record<Student, Headers>,
    private readonly start: number,
  ) {}

  async add(student: Student, data: ActivityRequest, id: string) {
    const headers = { ...this.headers[student], 'Idempotency-Key': id };
    const reply = await this.request.post('/api/v1/study/activities', { data, headers });
    // A conflict is the one refusal the simulation may meet; any other failed status ends the test
    // with the server's answer.
    if (!reply.ok()) expect(reply.status(), await reply.text()).toBe(409);
    return reply.ok() ? ((await reply.json()) as { data: StoredActivity }).data.durationMinutes : 'refused';
  }

  async remove(student: Student, id: string) {
    const headers = this.headers[student];
    // The reply is not looked at; whether the activity is gone shows in what `study` reads
    // afterwards.
    await this.request.delete(`/api/v1/study/activities/${id}`, { headers });
  }

  async study(student: Student) {
    // A sequence starts at half past nine in the evening and may run past midnight, so one day
    // would not be enough.
    const days = [-1, 0, 1, 2].map(day => this.day(student, tehranDayKeyPlus(new Date(this.start), day)));
    return (await Promise.all(days)).flat().map(({ startedAt, endedAt, durationMinutes }) => {
      const range = { start: Date.parse(startedAt!), end: Date.parse(endedAt!) };
      return { ...range, minutes: durationMinutes, runs: [range] }; // the pauses are not told
    });
  }

  private async day(student: Student, date: string) {
    const headers = this.headers[student];
    const reply = await this.request.get(`/api/v1/study/activities?date=${date}`, { headers });
    return ((await reply.json()) as { data: Activity[] }).data;
  }
}

async function signUp(request: APIRequestContext): Promise<Headers> {
  const student = newStudent();
  const post = async (path: string, data: object) => {
    const reply = await request.post(`/api/v1/identity/${path}`, { data });
    expect(reply.ok(), await reply.text()).toBe(true);
    return ((await reply.json()) as { data: { accessToken: string } }).data;
  };
  // The order matters: the code is sent to a registered phone, then read from the latest text
  // message, whose last six characters it is.
  await post('register', student);
  await post('otp/send', { phone: student.phone });
  const texts = (await (await request.get(`/api/controls/sms/${student.phone}`)).json()) as {
    data: { text: string }[];
  };
  const { accessToken } = await post('otp/verify', {
    phone: student.phone,
    code: texts.data.at(-1)!.text.slice(-6),
  });
  return { Authorization: `Bearer ${accessToken}` };
}

test('whatever happens, the server has every studied minute once', async ({ request }) => {
  const [sara, omid] = [await signUp(request), await signUp(request)];
  let sequence = 0;
  // The fixed seed yields the same sequences in each run, so a failure can be repeated. When
  // fast-check shrinks a failing sequence, `sequence` goes on counting, and the shorter one gets
  // days without earlier records.
  await fc.assert(
    fc.asyncProperty(randomSteps(30), async steps => {
      const start = EVENING + DAYS_APART * DAY_MS * sequence++;
      await expectEveryMinuteOnce(
        new StudySimulation(new RealServer(request, { sara, omid }, start), start),
        steps,
      );
    }),
    { numRuns: 50, seed: 7 },
  );
});
