import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from './core/database';
import { SmsOutbox } from './identity/sms';
import { createServer } from './server';
import { settings } from './settings';

const { host, port, databaseUrl, clientFolder, ...rest } = settings;
const { dataFolder } = rest;

const database = await openDatabase(databaseUrl, join(dataFolder, 'postgres'));
const sms = new SmsOutbox(dataFolder);
const server = await createServer(
  { sql: database.sql, sms, now: () => new Date(), ...rest },
  existsSync(clientFolder) ? clientFolder : undefined,
);
await server.listen({ host, port });
console.log(`Text messages are not sent but written to ${sms.path}`);
console.log(`Ready at http://${host}:${port}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await server.close();
    await database.close();
    process.exit();
  });
}
