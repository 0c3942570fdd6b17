// Runs a statement on the app's database: npm run sql -- "select count(*) from identity.users"
import { join } from 'node:path';
import postgres from 'postgres';
import { connect, openDatabase, type Sql } from './core/database';
import { socketFolderOf } from './core/local-postgres';
import { readSettings } from './settings';

const statement = process.argv.slice(2).join(' ');
if (!statement) throw new Error('Write the statement behind it: npm run sql -- "select * from app.config"');

const { databaseUrl, dataFolder } = readSettings(process.env);
const folder = join(dataFolder, 'postgres');
const { sql, close } = databaseUrl ? open(connect(databaseUrl)) : await openLocal();
try {
  const result = await sql.unsafe(statement);
  // Several statements give several results.
  for (const rows of Array.isArray(result[0]) ? (result as unknown as (typeof result)[]) : [result]) {
    if (rows.length) console.table(rows.map(withColumnNames));
    console.log(rows.command, rows.count);
  }
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
} finally {
  await close();
}

function open(sql: Sql) {
  return { sql, close: () => sql.end() };
}

/** The database of the running server, or else started for this statement alone. */
async function openLocal() {
  const running = connect({ socketFolder: socketFolderOf(folder) });
  try {
    await running`select 1`;
    return open(running);
  } catch {
    await running.end();
    return openDatabase(undefined, folder);
  }
}

function withColumnNames(row: object) {
  return Object.fromEntries(
    Object.entries(row).map(([name, value]) => [postgres.fromCamel(name), value as unknown]),
  );
}
