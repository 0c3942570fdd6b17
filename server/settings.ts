import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const {
  HOST = '127.0.0.1',
  PORT = '4000',
  DATA_FOLDER = 'data',
  DATABASE_URL,
  TOKEN_SECRET,
  CONTROLS,
} = process.env;

export const settings = {
  host: HOST,
  port: Number(PORT),
  databaseUrl: DATABASE_URL,
  dataFolder: DATA_FOLDER,
  controls: CONTROLS === 'on',
  tokenSecret: TOKEN_SECRET ?? keptSecret(join(DATA_FOLDER, 'token-secret')),
};

/** A random secret, made at the first start. */
function keptSecret(path: string): string {
  if (!existsSync(path)) {
    mkdirSync(DATA_FOLDER, { recursive: true });
    writeFileSync(path, randomBytes(32).toString('base64url'), { mode: 0o600 });
  }
  return readFileSync(path, 'utf8');
}
