import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Sql } from './database';
import { listen } from './listen';

interface Migration {
  file: string;
  checksum: string | null;
}

const changedSince = (file: string) =>
  `server/${file} is not what it was when it ran in this database. ` +
  'Take the change back and write it into a new file. If only this database has run it, you can also begin with a new one.';

/** Files with a new number, which ran in some databases under the old one. */
const RENUMBERED = {
  'core/004-planned-jobs.sql': 'core/005-planned-jobs.sql',
  'study/007-known-by-id.sql': 'study/008-known-by-id.sql',
};

/**
 * Runs, once each and in order, the numbered .sql files that lie beside the code in these folders. A database would
 * never hear of what is changed in a file later, so that is refused.
 */
export async function migrate(sql: Sql, folders: string[]) {
  await sql.begin(async tx => {
    await tx`set local statement_timeout = 0`; // a large table may take its time
    await tx`set local lock_timeout = 0`;
    await tx`select pg_advisory_xact_lock(1)`; // several processes may start at once
    await tx`create table if not exists migrations (file text primary key, ran_at timestamptz default now())`;
    await tx`alter table migrations add column if not exists checksum text`;
    for (const [before, file] of Object.entries(RENUMBERED)) {
      // The old name stays, or a server of the version before could not start again.
      await tx`
        insert into migrations select ${file}, ran_at, checksum from migrations where file = ${before}
        on conflict do nothing`;
    }
    const done = new Map(
      (await tx<Migration[]>`select file, checksum from migrations`).map(({ file, checksum }) => [
        file,
        checksum,
      ]),
    );
    for (const folder of folders) {
      const path = join(import.meta.dirname, '..', folder);
      const names = readdirSync(path).filter(name => name.endsWith('.sql'));
      for (const name of names.sort()) {
        const file = `${folder}/${name}`;
        const statements = readFileSync(join(path, name), 'utf8');
        const checksum = createHash('sha256').update(statements).digest('hex');
        if (done.has(file)) {
          if (done.get(file) === checksum) continue;
          if (done.get(file)) throw new Error(changedSince(file));
          await tx`update migrations set checksum = ${checksum} where file = ${file}`; // it ran before there were any
          continue;
        }
        if (!statements.trim()) continue; // just made, and still to be written
        await tx.unsafe(statements).catch((error: Error) => {
          throw new Error(`server/${file} failed: ${error.message}`, { cause: error });
        });
        await tx`insert into migrations ${tx({ file, checksum })}`;
        await tx`notify migrations`;
      }
    }
  });
}

/** Tells once another process has changed the tables, which only a newer version does. */
export async function whenMigrated(sql: Sql, act: () => unknown) {
  const count = async () => (await sql<[{ count: number }]>`select count(*) from migrations`)[0].count;
  const known = await count();
  const look = async () => (await count()) > known && act();
  return listen(sql, 'migrations', look, look);
}
