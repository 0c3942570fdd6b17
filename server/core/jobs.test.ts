import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, inject, onTestFinished, test, vi } from 'vitest';
import { untilLocked } from '../test/locks';
import { createDatabase } from '../test/server';
import { connect } from './database';
import { JobRunner } from './job-runner';
import { cancelJob, type Job, type JobHandler, scheduleJob } from './jobs';

const noon = new Date('2026-03-10T12:00:00Z');
const after = (seconds: number) => new Date(noon.getTime() + seconds * 1000);

/** A process of its own kind of jobs, whose clock stands still until the test moves it. */
async function startRunner(handlers: Record<string, JobHandler>, database?: string) {
  const sql = connect({
    socketFolder: inject('socketFolder'),
    database: database ?? (await createDatabase()),
  });
  const clock = { time: noon };
  const runner = new JobRunner(sql, () => clock.time);
  await runner.start(handlers);
  onTestFinished(async () => {
    await runner.stop();
    await sql.end();
  });
  const runAt = (time: Date) => {
    clock.time = time;
    return runner.runDue();
  };
  return { sql, runAt };
}

test('a job runs once at its time, unless it was moved or cancelled', async () => {
  const run = vi.fn<(tx: unknown, job: Job) => Promise<void>>(async () => {});
  const { sql, runAt } = await startRunner({ 'test.run': { run } });
  const schedule = (key: string, seconds: number, payload?: object) =>
    scheduleJob(sql, 'test.run', key, after(seconds), payload);
  const keys = () => run.mock.calls.map(([, { key }]) => key);

  await schedule('kept', 60, { title: 'درس' });
  await schedule('moved', 60);
  await schedule('moved', 120);
  await schedule('cancelled', 60);
  await cancelJob(sql, 'test.run', 'cancelled');
  const undone = sql.begin(async tx => {
    await scheduleJob(tx, 'test.run', 'undone', noon);
    throw new Error('undone');
  });
  await expect(undone).rejects.toThrow('undone');

  await runAt(after(59));
  expect(keys()).toEqual([]);
  await runAt(after(60));
  expect(keys()).toEqual(['kept']);
  expect(run.mock.calls[0]![1]).toMatchObject({ payload: { title: 'درس' }, at: after(60), attempt: 1 });
  await runAt(after(3600));
  expect(keys()).toEqual(['kept', 'moved']);
});

test('runs by itself when its time has come', async () => {
  const run = vi.fn(async () => {});
  const { sql } = await startRunner({ 'test.run': { run } });
  await scheduleJob(sql, 'test.run', '', noon);
  await vi.waitFor(() => expect(run).toHaveBeenCalledOnce());
});

test('a job can go on later, schedule itself with what is left, and cancel itself', async () => {
  const steps: unknown[] = [];
  const { sql, runAt } = await startRunner({
    'test.return': { run: async (_tx, { at }) => (steps.push(at), at < after(20) ? after(20) : undefined) },
    'test.count': {
      async run(tx, { kind, key, payload }) {
        const left = payload as number;
        steps.push(left);
        if (left) await scheduleJob(tx, kind, key, noon, left - 1);
        else await cancelJob(tx, kind, key);
      },
    },
  });
  await scheduleJob(sql, 'test.return', '', noon);
  await runAt(noon);
  await runAt(after(20));
  expect(steps.splice(0)).toEqual([noon, after(20)]);
  await scheduleJob(sql, 'test.count', '', noon, 2);
  await runAt(after(20));
  expect(steps).toEqual([2, 1, 0]);
  expect(await sql`select from jobs`).toHaveLength(0);
});

test('what fails leaves nothing behind and is tried again, ever later; sending ends with a last attempt', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const attempts: [string, number, boolean][] = [];
  const fail = ({ kind, attempt, isLastAttempt }: Job) => {
    attempts.push([kind, attempt, isLastAttempt]);
    throw new Error('no answer');
  };
  const { sql, runAt } = await startRunner({
    'test.send': { send: async job => fail(job) },
    'test.run': {
      async run(tx, job) {
        await scheduleJob(tx, 'test.send', 'of a failed job', noon);
        fail(job);
      },
    },
  });
  await scheduleJob(sql, 'test.send', '', noon);
  await scheduleJob(sql, 'test.run', '', noon);
  for (let hour = 0; hour < 24; hour++) {
    await runAt(after(hour * 3600));
    await runAt(after(hour * 3600 + 1)); // too early for another attempt
  }
  const of = (kind: string) => attempts.filter(([name]) => name === kind);
  expect(of('test.send')).toHaveLength(8);
  expect(of('test.send').filter(([, , isLast]) => isLast)).toEqual([['test.send', 8, true]]);
  expect(of('test.run')).toHaveLength(24);
});

test('a repeating job exists once for all processes, and makes up for no lost time', async () => {
  const run = vi.fn(async () => {});
  const database = await createDatabase();
  const runners: Awaited<ReturnType<typeof startRunner>>[] = [];
  for (let i = 0; i < 3; i++) {
    runners.push(await startRunner({ 'test.hourly': { every: 3_600_000, run } }, database));
  }
  const runAllAt = (time: Date) => Promise.all(runners.map(({ runAt }) => runAt(time)));
  await runAllAt(noon);
  expect(run).toHaveBeenCalledTimes(1);
  await runAllAt(after(3599));
  expect(run).toHaveBeenCalledTimes(1);
  await runAllAt(after(5 * 3600));
  expect(run).toHaveBeenCalledTimes(2);
});

test('what was planned by a clock that was ahead for a moment comes in time by the right one', async () => {
  const sweep = vi.fn(async () => {});
  const remind = vi.fn(async () => {});
  let time = noon;
  const goOn = vi.fn(async () => new Date(time.getTime() + 15_000));
  const everyHour = (moment: Date) => new Date(Math.floor(moment.getTime() / 3_600_000 + 1) * 3_600_000);
  const runner = await startRunner({
    'test.sweep': { every: 60_000, run: sweep },
    'test.remind': { every: everyHour, run: remind },
    'test.go-on': { run: goOn },
  });
  const runAt = (now: Date) => runner.runAt((time = now));
  await scheduleJob(runner.sql, 'test.go-on', 'call', noon);
  const nextYear = new Date('2027-03-10T12:00:00Z');
  await runAt(nextYear);
  for (const run of [sweep, remind, goOn]) run.mockClear();

  await runAt(after(10));
  expect(sweep).not.toHaveBeenCalled();
  await runAt(after(90));
  expect([sweep, remind].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  expect(goOn).toHaveBeenCalled();
  await runAt(after(3600));
  expect(remind).toHaveBeenCalledOnce();
});

test('who has many slow messages on their way holds up neither others nor another kind', async () => {
  const sent: string[] = [];
  let answer = () => {};
  const answered = new Promise<void>(done => (answer = done));
  const send = async ({ key }: Job) => {
    if (key.startsWith('slow')) await answered;
    sent.push(key);
  };
  const { sql } = await startRunner({ 'test.push': { send }, 'test.mute': { send } });
  for (let i = 0; i < 60; i++) {
    await scheduleJob(sql, 'test.push', `slow ${i}`, new Date(0), { userId: `omid ${i % 2}` });
  }
  await scheduleJob(sql, 'test.push', 'to Sara', noon, { userId: 'sara' });
  await scheduleJob(sql, 'test.mute', 'in a call', noon);
  await vi.waitFor(() => expect(sent.sort()).toEqual(['in a call', 'to Sara']));
  answer();
  await vi.waitFor(() => expect(sent).toHaveLength(62));
});

test('gives way to whoever moves it while it runs', async () => {
  const times: Date[] = [];
  const { sql, runAt } = await startRunner({
    'test.close': {
      async run(tx, { at }) {
        await tx`update battles set ends_at = ${at}`;
        times.push(at);
      },
    },
  });
  await sql`create table battles (ends_at timestamptz)`;
  await sql`insert into battles values (now())`;
  await scheduleJob(sql, 'test.close', '', after(60));
  let running: Promise<void> | undefined;
  await sql.begin(async tx => {
    await tx`update battles set ends_at = ${after(120)}`;
    running = runAt(after(60));
    await untilLocked(sql);
    await scheduleJob(tx, 'test.close', '', after(120)); // now each waits for the other
  });
  await running;
  expect(times).toEqual([]);
  await runAt(after(120));
  expect(times).toEqual([after(120)]);
});

test('every job counts once, though one of two processes is killed in the middle', async () => {
  const database = await createDatabase();
  const socketFolder = inject('socketFolder');
  const sql = connect({ socketFolder, database });
  await sql`create table counted (key text)`;
  const processes = [1, 2].map(() =>
    fork(join(import.meta.dirname, '../test/job-process.ts'), [socketFolder, database], {
      execArgv: ['--import', 'tsx'],
    }),
  );
  onTestFinished(async () => {
    for (const child of processes) child.kill('SIGKILL');
    await sql.end();
  });

  await Promise.all(processes.map(child => once(child, 'message')));

  const total = 500;
  await sql.begin(async tx => {
    await tx`lock table counted`;
    for (let key = 0; key < total; key++) await scheduleJob(sql, 'test.count', String(key), noon);
    await untilLocked(sql, 5); // each runs four at a time, so both are in the middle of some
    processes[0]!.kill('SIGKILL');
    await once(processes[0]!, 'exit');
  });
  await vi.waitFor(async () => {
    await sql`update jobs set leased_until = '-infinity'`; // as if its time had passed
    expect(await sql`select from jobs`).toHaveLength(0);
  });
  const keys = (await sql<{ key: string }[]>`select key from counted`).map(({ key }) => key);
  expect([keys.length, new Set(keys).size]).toEqual([total, total]);
});
