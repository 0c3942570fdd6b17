/*
 * Deletes expired rows from four identity tables, each by its own rule and the database's clock.
 */
import type { Sql } from '../core/database';

/** Removes what has had its time. */
export async function sweep(sql: Sql) {
  await sql`delete from identity.attempts where ends_at < now()`;
  // Codes outlive their expiry by a day.
  await sql`delete from identity.codes where expires_at < now() - interval '1 day'`;
  await sql`delete from identity.sessions where expires_at < now()`;
  await sql`delete from identity.registrations where created_at < now() - interval '7 days'`;
}
