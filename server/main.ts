import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from './core/database';
import { createServer } from './server';
import { settings } from './settings';

const { host, port, databaseUrl, dataFolder, tokenSecret, controls } = settings;
const client = join(import.meta.dirname, '../dist/client');

const database = await openDatabase(databaseUrl, join(dataFolder, 'postgres'));
const server = await createServer(
  { sql: database.sql, tokenSecret, dataFolder, controls, now: () => new Date() },
  existsSync(client) ? client : undefined,
);
await server.listen({ host, port });
console.log(`Ready at http://${host}:${port}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await server.close();
    await database.close();
    process.exit();
  });
}
