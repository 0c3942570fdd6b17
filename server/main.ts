/*
 * Starts the server from the environment and ends it in order. Settings come first, since all
 * later steps depend on them; then the data folder, token secret, database, text messages and
 * media are prepared and handed to createServer, and listening comes last. A failure on the way
 * prints its reason and exits with code 1. Afterwards a signal, or a database changed by a newer
 * version, closes the server and then the database.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from './core/database';
import { whenMigrated } from './core/migrations';
import { SmsOutbox } from './identity/sms';
import { SmsGateway } from './identity/sms-gateway';
import { keptPushKeys } from './notifications/push/push-keys';
import { createServer } from './server';
import { createDataFolder, keptSecret, readSettings, type Settings } from './operator-settings';
import { describeStartFailure } from './start-failure';
import { ownAddresses } from './voice/media/embedded/media-address';
import { outsideMedia, SharedMedia } from './voice/media/media';

let settings: Settings;
try {
  settings = readSettings(process.env);
} catch (error) {
  console.error(`The server does not start with these settings.\n${(error as Error).message}`);
  process.exit(1);
}
const { host, port, databaseUrl, clientFolder, dataFolder, controls, ...outside } = settings;
// Until it is ready, whatever goes wrong ends it.
const endWithReason = (error: Error) => {
  console.error(`The server does not start.\n${describeStartFailure(error, settings)}`);
  process.exit(1);
};
process.once('uncaughtException', endWithReason);
createDataFolder(dataFolder);
/**
 * The keys for text messages and media are taken out here, so that spreading `rest` into
 * createServer does not pass them on.
 */
const { smsUrl, smsKey, mediaKey, mediaSecret, mediaAddresses, ...rest } = outside;
const tokenSecret = rest.tokenSecret ?? keptSecret(dataFolder);

// `npm run dev` hands the output on to its terminal.
const isForPeople = process.stdout.isTTY || process.argv.includes('--text');
process.stdout.on('error', () => {}); // whoever read it is gone, and the server goes on

const database = await openDatabase(databaseUrl, join(dataFolder, 'postgres')).catch((error: Error) => {
  console.error(`The server does not start without its database.\n${error.message}`);
  process.exit(1);
});
const outbox = new SmsOutbox(dataFolder);
const sms = smsUrl ? new SmsGateway(smsUrl, smsKey) : outbox;
/**
 * Outside media needs all three values; if one is missing, SharedMedia is used. UDP and TCP ports
 * are counted apart, so both can use the number in `port`.
 */
const media =
  rest.mediaUrl && mediaKey && mediaSecret
    ? outsideMedia({ url: rest.mediaUrl, key: mediaKey, secret: mediaSecret })
    : new SharedMedia(database.sql, tokenSecret, {
        addresses: mediaAddresses ?? ownAddresses(),
        udpPort: port,
      });
/**
 * tokenSecret and pushKeys stand after `...rest`, so that the kept values replace ones the
 * settings left undefined.
 */
const server = await createServer(
  {
    ...rest,
    logFormat: isForPeople ? 'text' : 'json',
    sql: database.sql,
    sms,
    media,
    dataFolder,
    tokenSecret,
    pushKeys: rest.pushKeys ?? keptPushKeys(dataFolder),
    controls,
    now: () => new Date(),
  },
  existsSync(join(clientFolder, 'index.html')) ? clientFolder : undefined,
);
const say = (text: string) => (isForPeople ? console.log(text) : server.log.info(text));
await server.listen({ host, port, backlog: 4096 }); // a school opens thousands of connections at one moment
process.off('uncaughtException', endWithReason);
await whenMigrated(database.sql, () => {
  server.log.error(
    'A newer version has changed the database. This server is of the version before, and ends now.',
  );
  // Signalling itself takes the same way out as an operator's SIGTERM, through the handler
  // registered below.
  process.kill(process.pid, 'SIGTERM');
});
if (controls) server.log.warn('CONTROLS IS ON: whoever reaches this server controls it. Only for tests.');
if (sms === outbox) say(`Text messages are not sent but written to ${outbox.path}`);
say(`Ready at http://${host}:${port}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    setTimeout(() => process.exit(1), 10_000).unref(); // even if the database no longer answers
    // The server closes before the database, because requests still being answered may need it.
    await server.close();
    await database.close();
    process.exit();
  });
}
