// Runs a statement on the app's database: npm run sql -- "select count(*) from identity.users"
import postgres from 'postgres';
import { openRunningDatabase } from './core/running-database';
import { readSettings } from './operator-settings';

const statement = process.argv.slice(2).join(' ');
// Without arguments the joined text is empty, so the script stops here before a database
// connection is opened.
if (!statement) throw new Error('Write the statement behind it: npm run sql -- "select * from app.config"');

const { sql, close } = await openRunningDatabase(readSettings(process.env));
try {
  // The text goes out as it stands, without parameters, which is what lets one call hold several
  // statements.
  const result = await sql.unsafe(statement);
  // Several statements give several results.
  for (const rows of Array.isArray(result[0]) ? (result as unknown as (typeof result)[]) : [result]) {
    // A statement that returns no rows prints only its command and count.
    if (rows.length) console.table(rows.map(withColumnNames));
    console.log(rows.command, rows.count);
  }
} catch (error) {
  console.error((error as Error).message);
  // Setting the code instead of exiting at once lets `finally` close the database.
  process.exitCode = 1;
} finally {
  await close();
}

/**
 * Turns a key such as `createdAt` back into `created_at`.
 */
function withColumnNames(row: object) {
  return Object.fromEntries(
    Object.entries(row).map(([name, value]) => [postgres.fromCamel(name), value as unknown]),
  );
}
