import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from './core/database';
import { SmsOutbox } from './identity/sms';
import { SmsGateway } from './identity/sms-gateway';
import { createServer } from './server';
import { keptSecret, readSettings, type Settings } from './settings';

let settings: Settings;
try {
  settings = readSettings(process.env);
} catch (error) {
  console.error(`The server does not start with these settings.\n${(error as Error).message}`);
  process.exit(1);
}
const { host, port, databaseUrl, clientFolder, dataFolder, controls, smsUrl, smsKey, ...rest } = settings;
const tokenSecret = rest.tokenSecret ?? keptSecret(dataFolder);

const database = await openDatabase(databaseUrl, join(dataFolder, 'postgres'));
const outbox = new SmsOutbox(dataFolder);
const sms = smsUrl ? new SmsGateway(smsUrl, smsKey) : outbox;
const server = await createServer(
  { ...rest, sql: database.sql, sms, dataFolder, tokenSecret, controls, now: () => new Date() },
  existsSync(clientFolder) ? clientFolder : undefined,
);
await server.listen({ host, port });
if (controls) console.warn('CONTROLS IS ON: whoever reaches this server controls it. Only for tests.');
if (sms === outbox) console.log(`Text messages are not sent but written to ${outbox.path}`);
console.log(`Ready at http://${host}:${port}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    setTimeout(() => process.exit(1), 10_000).unref(); // even if the database no longer answers
    await server.close();
    await database.close();
    process.exit();
  });
}
