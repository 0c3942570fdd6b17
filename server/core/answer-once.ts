import { AsyncLocalStorage } from 'node:async_hooks';
import { createHash } from 'node:crypto';
import type { Query, Sql } from './database';
import type { OwnedId } from './owned-id';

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
  /** The id for whatever it makes. */
  newId: string;
}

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
 * Runs what must not be done twice, and keeps the answer in the same transaction. For the same key and input it gives
 * that answer again, and does nothing. What `isLong` runs before, and returns what has to be done in the transaction.
 */
export async function answerOnce(
  sql: Sql,
  { userId, key, input, newId }: Asked,
  handle: () => unknown,
  isLong = false,
): Promise<unknown> {
  const digest = createHash('md5').update(input).digest('hex');
  let store = handle;
  if (isLong) {
    const [known] = await sql<[{ answer: string }?]>`
      select answer from answered where (user_id, key, input) = (${userId}, ${key}, ${digest}) and answer is not null`;
    if (known) return JSON.parse(known.answer) as unknown;
    store = (await handle()) as () => unknown;
  }
  return inTransaction(sql, async tx => {
    // Waits for whoever is at it with this key.
    const [known] = await tx<[{ isSame: boolean; answer: string | null }]>`
      insert into answered (user_id, key, input) values (${userId}, ${key}, ${digest})
      on conflict (user_id, key) do update set key = excluded.key
      returning input = ${digest} as is_same, answer`;
    if (known.isSame && known.answer !== null) return JSON.parse(known.answer) as unknown;
    const data = await store();
    await tx`
      update answered set input = ${digest}, answer = ${JSON.stringify(data ?? null)}, made = ${newId}
      where user_id = ${userId} and key = ${key}`;
    return data;
  });
}

/** Whoever asks again for something that was deleted wants it anew. */
export async function forgetAnswer(sql: Sql, { userId, id }: OwnedId) {
  await sql`delete from answered where user_id = ${userId} and made = ${id}`;
}
