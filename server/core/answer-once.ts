import { AsyncLocalStorage } from 'node:async_hooks';
import { createHash } from 'node:crypto';
import type { Query, Sql } from './database';

interface Running {
  /** Undefined once it has ended. */
  tx?: Query | undefined;
  afterwards: (() => Promise<void>)[];
}
const running = new AsyncLocalStorage<Running>();

/** For routes: the database, or the transaction in which one of them runs. */
export function withCurrentTransaction(sql: Sql): Sql {
  const current = () => (running.getStore()?.tx ?? sql) as Sql;
  return new Proxy(sql, {
    apply: (_, _this, args) => Reflect.apply(current(), undefined, args) as unknown,
    get: (_, name) => Reflect.get(name in current() ? current() : sql, name) as unknown,
  });
}

/** Does this once what the request has changed is stored, also if that is only part of a larger transaction. */
export async function whenStored(act: () => Promise<void>) {
  const transaction = running.getStore();
  if (transaction?.tx) transaction.afterwards.push(act);
  else await act();
}

/** What a request with this key asks for. */
interface Asked {
  userId: string;
  key: string;
  input: string;
}

const digestOf = (input: string) => createHash('md5').update(input).digest('hex');

/** The newest answers to requests with a key, for those that may be sent again after others have changed the thing. */
export const keptAnswers = (sql: Sql) => ({
  /** With whether it was for the same input. */
  async find({ userId, key, input }: Asked) {
    const [known] = await sql<[{ answer: string; isSame: boolean }?]>`
      select answer, input = ${digestOf(input)} as is_same from answered
      where user_id = ${userId} and key = ${key} and answer is not null`;
    return known && { data: JSON.parse(known.answer) as unknown, isSame: known.isSame };
  },
  async keep({ userId, key, input }: Asked, data: unknown) {
    const answer = { input: digestOf(input), answer: JSON.stringify(data) };
    await sql`
      insert into answered ${sql({ userId, key, ...answer })}
      on conflict (user_id, key) do update set ${sql(answer)}`;
  },
});

/** Runs a route in one transaction, of which its own code says nothing. */
export async function inTransaction<T>(sql: Sql, act: (tx: Query) => Promise<T>): Promise<T> {
  const transaction: Running = { afterwards: [] };
  const data = await sql
    .begin(tx => {
      Object.assign(transaction, { tx, afterwards: [] });
      return running.run(transaction, () => act(tx));
    })
    .finally(() => delete transaction.tx);
  for (const act of transaction.afterwards) await act();
  return data;
}

/**
 * Runs what makes something, and keeps the answer in the same transaction. For the same key and input it gives that
 * answer again, once there is one, and makes nothing.
 */
export function answerOnce(sql: Sql, { userId, key, input }: Asked, handle: () => unknown): Promise<unknown> {
  const digest = digestOf(input);
  return inTransaction(sql, async tx => {
    // Waits for whoever is at it with this key.
    const [known] = await tx<[{ isSame: boolean; answer: string | null }]>`
      insert into answered (user_id, key, input) values (${userId}, ${key}, ${digest})
      on conflict (user_id, key) do update set key = excluded.key
      returning input = ${digest} as is_same, answer`;
    if (known.isSame && known.answer !== null) return JSON.parse(known.answer) as unknown;
    const data = await handle();
    await tx`
      update answered set input = ${digest}, answer = ${JSON.stringify(data ?? null)}
      where user_id = ${userId} and key = ${key}`;
    return data;
  });
}
