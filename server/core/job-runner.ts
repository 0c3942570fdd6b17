import { setTimeout as sleep } from 'node:timers/promises';
import type { Query, Sql } from './database';
import { type Job, type JobHandler, toJson } from './jobs';
import { logError } from './log';

const POLL_MS = 5_000; // also when nobody tells of a job
const LEASE_SECONDS = 30;
/** How many jobs a process runs at a time. Those that wait for the outside don't hold up the others. */
const SLOTS = { sending: 16, others: 4 };
/** Of each lane, for the jobs of one user. */
const MAX_PER_USER = 2;
const MAX_SENDS = 8; // the last comes an hour and a half after the first
const FIRST_PAUSE = 5_000;
const LONGEST_PAUSE = 3_600_000;
const STOP_TIMEOUT_MS = 3_000;
/** How far the clock may go back without that anything is planned anew. */
const CLOCK_TOLERANCE = 60_000;

/** Lock timeout, deadlock, failed serialization: nothing is wrong, somebody else was first. */
const CONFLICTS = ['55P03', '40P01', '40001'];
const MAX_CONFLICTS = 20;

interface Taken extends Omit<Job, 'isLastAttempt'> {
  lease: string;
}

interface Lane {
  kinds: string[];
  slots: number;
  running: Set<Promise<void>>;
  /** Whose jobs are running. */
  users: string[];
  /** A job may have come while all slots were taken. */
  lookAgain: boolean;
}

/** Runs the jobs of all subsystems, beside the other server processes: each job is taken by one of them. */
export class JobRunner {
  private readonly handlers = new Map<string, JobHandler>();
  private lanes: Lane[] = [];
  private timer?: NodeJS.Timeout;
  private nextPoll = 0;
  private stopped = false;
  private unlisten = async () => {};

  constructor(
    private readonly sql: Sql,
    private readonly now: () => Date,
  ) {}

  async start(handlers: Record<string, JobHandler>) {
    for (const [kind, handler] of Object.entries(handlers)) {
      this.handlers.set(kind, handler);
      const { every } = handler;
      const first = typeof every === 'number' ? this.now() : every?.(this.now());
      if (first) await this.repeat(this.sql, kind, '', first);
    }
    const lane = (slots: number, kinds: string[]): Lane => ({
      kinds,
      slots,
      running: new Set(),
      users: [],
      lookAgain: false,
    });
    // Each kind that sends may wait long for an outside of its own.
    const sending = Object.keys(handlers).filter(kind => handlers[kind]!.send);
    const others = Object.keys(handlers).filter(kind => !handlers[kind]!.send);
    this.lanes = sending.map(kind => lane(SLOTS.sending, [kind]));
    if (others.length) this.lanes.push(lane(SLOTS.others, others));
    const { unlisten } = await this.sql.listen('jobs', at => this.pollBy(Number(at)));
    this.unlisten = unlisten;
    this.pollAt(0);
  }

  /** Takes no more jobs, and gives those that run a moment to end. Another process repeats what does not. */
  async stop() {
    this.stopped = true;
    clearTimeout(this.timer);
    await this.unlisten();
    const running = this.lanes.flatMap(lane => [...lane.running]);
    const patience = new AbortController();
    await Promise.race([
      Promise.all(running),
      sleep(STOP_TIMEOUT_MS, undefined, { signal: patience.signal }).catch(() => {}),
    ]);
    patience.abort();
  }

  async runDue() {
    const kinds = [...this.handlers.keys()];
    await this.bringBack();
    for (;;) {
      const job = await this.take(kinds);
      if (job) await this.perform(job);
      else if (!(await this.isAnyDue(kinds))) return;
      else await sleep(10); // another process is at it
    }
  }

  private pollBy(time: number) {
    if (time < this.nextPoll) this.pollAt(time);
  }

  private pollAt(time: number) {
    if (this.stopped) return;
    const wait = Math.min(POLL_MS, Math.max(0, time - this.now().getTime()));
    this.nextPoll = this.now().getTime() + wait;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.look(), wait);
  }

  private async look() {
    this.pollAt(Infinity);
    for (const lane of this.lanes) this.fill(lane);
    try {
      await this.bringBack();
      const [{ next }] = await this.sql<[{ next: Date | null }]>`
        select min(run_at) as next from jobs
        where run_at > ${this.now()} and kind = any(${[...this.handlers.keys()]})`;
      if (next) this.pollBy(next.getTime());
    } catch (error) {
      if (!this.stopped) logError('Jobs could not be looked up.', error);
    }
  }

  /** What was planned by a clock that was ahead comes after the same pause as it would have by the right one. */
  private async bringBack() {
    const isAhead = (plannedAt: Date) => plannedAt.getTime() > this.now().getTime() + CLOCK_TOLERANCE;
    const planned = await this.sql<{ kind: string; key: string; plannedAt: Date; pause: number }[]>`
      select kind, key, planned_at, extract(epoch from run_at - planned_at) * 1000 as pause from jobs
      where planned_at > ${this.now()} and kind = any(${[...this.handlers.keys()]})`;
    for (const { kind, key, plannedAt, pause } of planned.filter(job => isAhead(job.plannedAt))) {
      const now = this.now();
      const { every } = this.handlers.get(kind)!;
      const next = typeof every === 'function' ? every(now) : new Date(now.getTime() + pause);
      await this.sql`
        update jobs set run_at = ${next}, planned_at = ${now}
        where kind = ${kind} and key = ${key} and planned_at = ${plannedAt}`;
    }
  }

  /** One more takes jobs until there are none. Whenever it finds one, another looks for the next. */
  private fill(lane: Lane) {
    if (this.stopped) return;
    lane.lookAgain = lane.running.size >= lane.slots;
    if (lane.lookAgain) return;
    const work = async () => {
      for (let job; !this.stopped && (job = await this.take(lane.kinds, busyUsers(lane)));) {
        const { userId = '' } = (job.payload ?? {}) as { userId?: string };
        lane.users.push(userId);
        this.fill(lane);
        await this.perform(job);
        lane.users.splice(lane.users.indexOf(userId), 1);
      }
    };
    const running = work()
      .catch((error: unknown) => logError('Jobs could not be taken.', error))
      .finally(() => {
        lane.running.delete(running);
        if (lane.lookAgain) this.fill(lane);
      });
    lane.running.add(running);
  }

  private async take(kinds: string[], busy: string[] = []): Promise<Taken | undefined> {
    const [job] = await this.sql<Taken[]>`
      update jobs
      set attempts = attempts + 1, lease = gen_random_uuid(),
          leased_until = clock_timestamp() + ${LEASE_SECONDS} * interval '1 second'
      where (kind, key) = (
        select kind, key from jobs
        where run_at <= ${this.now()} and kind = any(${kinds}) and leased_until < clock_timestamp()
          and coalesce(payload ->> 'userId', '') <> all(${busy})
        order by run_at limit 1 for update skip locked
      )
      returning kind, key, run_at as at, payload, attempts as attempt, lease`;
    return job;
  }

  private async isAnyDue(kinds: string[]): Promise<boolean> {
    const due = await this
      .sql`select from jobs where run_at <= ${this.now()} and kind = any(${kinds}) limit 1`;
    return due.length > 0;
  }

  private async perform(taken: Taken) {
    const handler = this.handlers.get(taken.kind)!;
    const job = { ...taken, isLastAttempt: Boolean(handler.send) && taken.attempt >= MAX_SENDS };
    try {
      await this.finish(handler, job, await this.send(handler, job));
    } catch (error) {
      const { kind, key, attempt, isLastAttempt } = job;
      logError('A job failed.', error, { job: kind, key, attempt, isLastAttempt });
      await this.tryLater(handler, job).catch(this.logFailure);
    }
  }

  private async send(handler: JobHandler, job: Job & Taken): Promise<unknown> {
    if (!handler.send) return undefined;
    const keeping = setInterval(
      () => {
        this.sql`
        update jobs set leased_until = clock_timestamp() + ${LEASE_SECONDS} * interval '1 second'
        where kind = ${job.kind} and key = ${job.key} and lease = ${job.lease}`.catch(this.logFailure);
      },
      (LEASE_SECONDS * 1000) / 3,
    );
    try {
      return await handler.send(job);
    } finally {
      clearInterval(keeping);
    }
  }

  private async finish(handler: JobHandler, job: Job & Taken, sent: unknown, conflicts = 0): Promise<void> {
    const { kind, key, lease, payload } = job;
    try {
      await this.sql.begin(async tx => {
        // Whoever moves this job may hold what it needs, and wait for the job. The database ends such a deadlock
        // after a second, perhaps against them: so the job gives way earlier.
        await tx`set local lock_timeout = '500ms'`;
        const { count } = await tx`
          delete from jobs where kind = ${kind} and key = ${key} and lease = ${lease}`;
        if (!count) return; // moved, cancelled, or taken over
        const again = await handler.run?.(tx, job, sent);
        if (again) await this.repeat(tx, kind, key, again, payload);
        else if (handler.every) await this.repeat(tx, kind, key, this.nextTime(handler.every));
      });
    } catch (error) {
      if (!CONFLICTS.includes((error as { code?: string }).code ?? '') || conflicts === MAX_CONFLICTS) {
        throw error;
      }
      await sleep(Math.random() * 100);
      await this.finish(handler, job, sent, conflicts + 1);
    }
  }

  private async tryLater({ every }: JobHandler, { kind, key, lease, attempt, isLastAttempt }: Job & Taken) {
    if (isLastAttempt && !every) {
      await this.sql`delete from jobs where kind = ${kind} and key = ${key} and lease = ${lease}`;
      return;
    }
    const pause = Math.min(LONGEST_PAUSE, FIRST_PAUSE * 3 ** (attempt - 1));
    const next = isLastAttempt ? this.nextTime(every!) : new Date(this.now().getTime() + pause);
    await this.sql`
      update jobs set run_at = ${next}, planned_at = ${this.now()}, attempts = ${isLastAttempt ? 0 : attempt},
        leased_until = '-infinity'
      where kind = ${kind} and key = ${key} and lease = ${lease}`;
  }

  private readonly logFailure = (error: unknown) => logError('A job was not kept.', error);

  private nextTime(every: NonNullable<JobHandler['every']>): Date {
    return typeof every === 'number' ? new Date(this.now().getTime() + every) : every(this.now());
  }

  /** Unless the job has been scheduled already, by itself or by another process. */
  private async repeat(sql: Query, kind: string, key: string, at: Date, payload: unknown = null) {
    await sql`
      insert into jobs (kind, key, run_at, planned_at, payload)
      values (${kind}, ${key}, ${at}, ${this.now()}, ${toJson(sql, payload)})
      on conflict do nothing`;
    this.pollBy(at.getTime());
  }
}

/** Those who have as many jobs running as a user may. */
function busyUsers({ users }: Lane): string[] {
  return [...new Set(users)].filter(
    user => user && users.filter(other => other === user).length >= MAX_PER_USER,
  );
}
