import { expect } from 'vitest';
import type { Sql } from '../core/database';

/** How many statements in this database wait for a lock. */
export async function countLocked(sql: Sql): Promise<number> {
  const { count } = await sql`
    select from pg_stat_activity where wait_event_type = 'Lock' and datname = current_database()`;
  return count;
}

export const untilLocked = (sql: Sql, statements = 1) =>
  expect.poll(() => countLocked(sql)).toBeGreaterThanOrEqual(statements);
