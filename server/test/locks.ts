import { expect } from 'vitest';
import type { Sql } from '../core/database';

/** Waits until so many statements in this database wait for a lock. */
export const untilLocked = (sql: Sql, statements = 1) =>
  expect
    .poll(async () => {
      const { count } = await sql`
        select from pg_stat_activity where wait_event_type = 'Lock' and datname = current_database()`;
      return count;
    })
    .toBeGreaterThanOrEqual(statements);
