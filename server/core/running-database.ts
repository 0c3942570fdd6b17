import { join } from 'node:path';
import { connect, openDatabase, type Sql } from './database';
import { socketFolderOf } from './local-postgres';

/** For a command beside the server: the database that the server has open, or else started for this command alone. */
export async function openRunningDatabase({
  databaseUrl,
  dataFolder,
}: {
  databaseUrl?: string | undefined;
  dataFolder: string;
}): Promise<{ sql: Sql; close: () => Promise<void> }> {
  if (databaseUrl) return open(connect(databaseUrl));
  const folder = join(dataFolder, 'postgres');
  const running = connect({ socketFolder: socketFolderOf(folder) });
  try {
    await running`select 1`;
    return open(running);
  } catch {
    await running.end();
    return openDatabase(undefined, folder);
  }
}

function open(sql: Sql) {
  return { sql, close: () => sql.end() };
}
