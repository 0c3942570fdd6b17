import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

const {
  HOST = '127.0.0.1',
  PORT = '4000',
  DATA_FOLDER = 'data',
  DATABASE_URL,
  TOKEN_SECRET,
  CONTROLS,
  WEB_URL,
  CLIENT_FOLDER = join(import.meta.dirname, '../dist/client'),
} = process.env;

export const settings = {
  host: HOST,
  port: Number(PORT),
  databaseUrl: DATABASE_URL,
  webUrl: WEB_URL?.replace(/\/+$/, '') ?? `http://${HOST}:${PORT}`,
  dataFolder: resolve(DATA_FOLDER),
  controls: CONTROLS === 'on',
  /** Holds the built client, if there is one. */
  clientFolder: resolve(CLIENT_FOLDER),
  tokenSecret: TOKEN_SECRET ?? keptSecret(join(DATA_FOLDER, 'token-secret')),
};

/** A random secret, made at the first start. */
function keptSecret(path: string): string {
  if (!existsSync(path)) {
    mkdirSync(DATA_FOLDER, { recursive: true });
    writeFileSync(path + '.new', randomBytes(32).toString('base64url'), { mode: 0o600 });
    renameSync(path + '.new', path); // takes its name only when it is complete
  }
  return readFileSync(path, 'utf8');
}
