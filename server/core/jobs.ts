import type postgres from 'postgres';
import type { Query } from './database';

/** Such as `calendar.reminder`. Its dot keeps a job's key from being taken for it. */
export type JobKind = `${string}.${string}`;

export interface Job<Payload = unknown> {
  kind: JobKind;
  key: string;
  /** When it was to run. */
  at: Date;
  /** If it has a `userId`, few jobs of that user run at a time. */
  payload: Payload;
  /** 1 at first. */
  attempt: number;
  isLastAttempt: boolean;
}

/** What a job does. When any of it fails, all of it is tried again later, with growing pauses. */
export interface JobHandler<Payload = unknown, Sent = unknown> {
  /**
   * Calls to the outside, which take long: they run outside any transaction. When the process dies meanwhile,
   * they are made again. A job that has this ends with its last attempt; others are tried until they succeed.
   */
  send?(job: Job<Payload>): Promise<Sent>;
  /**
   * Works in the transaction that ends the job: it counts once, and not at all if the job was moved or cancelled
   * in the meantime. Runs again at the time that it returns, if any. `sent` is what `send` returned.
   */
  run?(tx: Query, job: Job<Payload>, sent: Sent): Promise<Date | void>;
  /**
   * Makes this a repeating job, which exists once for all processes and needs no scheduling. In milliseconds, from
   * the first start on; or a function that gives the first time after a moment.
   */
  every?: number | ((moment: Date) => Date);
}

/**
 * Inserts the job of this kind and key, or moves it if there is one. Inside a transaction it holds when that
 * commits. A job may schedule itself anew.
 */
export async function scheduleJob(tx: Query, kind: JobKind, key: string, at: Date, payload: unknown = null) {
  await tx`
    with job as (
      insert into jobs (kind, key, run_at, payload) values (${kind}, ${key}, ${at}, ${toJson(tx, payload)})
      on conflict (kind, key) do update
      set run_at = excluded.run_at, planned_at = null, payload = excluded.payload, attempts = 0, lease = null,
          leased_until = '-infinity'
      returning run_at
    )
    select pg_notify('jobs', ${String(at.getTime())}) from job`;
}

/** It does no harm if there is none any more. */
export async function cancelJob(tx: Query, kind: JobKind, key: string) {
  await tx`delete from jobs where kind = ${kind} and key = ${key}`;
}

/** Runs all that is due by the server's clock, and returns when it is done. For tests, which set that clock. */
export function runDueJobs({ jobs }: { jobs: { runDue(): Promise<void> } }): Promise<void> {
  return jobs.runDue();
}

export const toJson = (tx: Query, payload: unknown) =>
  payload === null ? null : tx.json(payload as postgres.JSONValue);
