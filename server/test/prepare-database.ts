import type { Sql } from '../core/database';
import { createServer } from '../server';

/** Gives a new database all that a server wants there, so that others can begin with a copy of it. */
export async function prepareDatabase(sql: Sql, dataFolder: string) {
  const server = await createServer({ sql, tokenSecret: '', dataFolder, now: () => new Date() });
  await server.close();
  await sql`delete from jobs`; // each server plans them by its own clock
}
