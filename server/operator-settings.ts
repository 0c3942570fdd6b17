/*
 * Turns environment variables into checked settings. `readSettings` drops empty values, lets the
 * `Environment` schema check and convert each variable by itself, and then applies the rules that
 * span several: controls only on loopback, a media server with its key and secret, push keys that
 * belong together. `createDataFolder` and `keptSecret` stand apart from that and write to the
 * disk.
 */
import { createECDH, randomBytes } from 'node:crypto';
import { existsSync, mkdirSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import * as z from 'zod';
import { keptFile } from './core/kept-file';

const MINIMUM_SECRET = 32;
const LOOPBACK = /^(localhost|127(\.\d+){3}|\[::1\])$/;

/**
 * Messages in these schemas lack a subject, because `readSettings` puts the variable's name before
 * them: "SMS_URL must be an address…".
 */
const Address = z.url({
  protocol: /^https?$/,
  error: 'must be an address that begins with http:// or https://',
});

/** With commas between. */
const list = <Entry extends z.ZodType<string, string>>(entry: Entry) =>
  z
    .string()
    .transform(text => text.split(',').map(part => part.trim()))
    .pipe(z.array(entry));

/** An address, a range such as 10.0.0.0/8, or the name of some usual ones. */
const Proxy = z.union(
  [z.enum(['loopback', 'linklocal', 'uniquelocal']), z.ipv4(), z.ipv6(), z.cidrv4(), z.cidrv6()],
  'must list addresses, ranges such as 10.0.0.0/8, or loopback, linklocal, uniquelocal.',
);

const isOrigin = ({ pathname, search, hash }: URL) => pathname + search + hash === '/';

/**
 * A default is taken as it stands, past the checks and transforms before it. So PORT defaults to a
 * number, and the default CLIENT_FOLDER is not searched for index.html: only a folder named by the
 * operator must hold a client. PORT=70000 passes the five-digit pattern and then fails the range.
 */
const Environment = z.object({
  HOST: z.string().default('127.0.0.1'),
  PORT: z
    .string()
    .regex(/^\d{1,5}$/, 'must be a number from 1 to 65535.')
    .transform(Number)
    .refine(port => port >= 1 && port <= 65535, 'must be a number from 1 to 65535.')
    .default(4000),
  DATA_FOLDER: z.string().default('data'),
  DATABASE_URL: z
    .string()
    .regex(/^postgres(ql)?:\/\//, 'must begin with postgres://')
    .optional(),
  TOKEN_SECRET: z
    .string()
    .min(MINIMUM_SECRET, `must have at least ${MINIMUM_SECRET} characters. Without the setting one is made.`)
    .optional(),
  CONTROLS: z.enum(['on', 'off'], 'must be on or off.').default('off'),
  WEB_URL: Address.transform(address => address.replace(/\/+$/, ''))
    .refine(
      address => !URL.canParse(address) || isOrigin(new URL(address)),
      'must be an address without a path, such as https://example.org: the app lives at its beginning.',
    )
    .optional(),
  CLIENT_FOLDER: z
    .string()
    .refine(
      folder => existsSync(join(folder, 'index.html')),
      'holds no built client. `npm run build` makes one.',
    )
    .default(join(import.meta.dirname, '../dist/client')),
  SMS_URL: Address.optional(),
  SMS_KEY: z.string().optional(),
  SMS_PER_HOUR: z
    .string()
    .regex(/^[1-9]\d{0,6}$/, 'must be a number from 1 on.')
    .transform(Number)
    .default(2000),
  PUSH_PUBLIC_KEY: z.string().optional(),
  PUSH_PRIVATE_KEY: z.string().optional(),
  TRUSTED_PROXIES: list(Proxy).default(['loopback']),
  MEDIA_URL: z
    .url({ protocol: /^(https?|wss?)$/, error: 'must be an address that begins with wss:// or https://' })
    .transform(address => address.replace(/\/+$/, ''))
    .optional(),
  MEDIA_KEY: z.string().optional(),
  MEDIA_SECRET: z.string().optional(),
  MEDIA_ADDRESSES: list(z.union([z.ipv4(), z.ipv6()], 'must list IP addresses.')).optional(),
  COACH: z.enum(['on', 'off'], 'must be on or off.').default('on'),
  COACH_MODEL_URL: Address.optional(),
  COACH_MODEL_NAME: z.string().optional(),
  COACH_MODEL_KEY: z.string().optional(),
  COACH_CALLS_PER_DAY: z
    .string()
    .regex(/^[1-9]\d{0,6}$/, 'must be a number from 1 on.')
    .transform(Number)
    .default(100),
  ANALYTICS_HOSTS: list(
    z
      .string()
      .regex(/^https:\/\/(\*\.)?[\w.-]+(:\d+)?$/, 'must list addresses such as https://*.example.org'),
  ).default([]),
});

/**
 * Follows what `readSettings` returns, so a field added there appears here by itself.
 */
export type Settings = ReturnType<typeof readSettings>;

/** Throws what a setting should be, in words for whoever runs the server. */
export function readSettings(environment: NodeJS.ProcessEnv) {
  // An empty setting is none, but an empty secret looks like a mistake that must not go unnoticed.
  const given = Object.entries(environment).filter(([name, value]) => value || name === 'TOKEN_SECRET');
  // Collects all issues instead of stopping at the first, so one start shows every variable that
  // fails its own check. Names the schema does not know, such as PATH, are dropped.
  const { data, error } = Environment.safeParse(Object.fromEntries(given));
  if (!data) {
    // The first part of the path is the variable, even when a single entry of a list is wrong.
    const wrong = error.issues.map(({ path, message }) => `${String(path[0])} ${message}`);
    // Two bad entries in one list give the same sentence, which the set keeps once.
    throw new Error([...new Set(wrong)].join('\n'));
  }
  const webUrl = data.WEB_URL ?? `http://${data.HOST}:${data.PORT}`;
  const controls = data.CONTROLS === 'on';
  if (controls && !LOOPBACK.test(new URL(webUrl).hostname)) {
    throw new Error(
      `CONTROLS lets anybody who reaches the server control it. It is for tests on this machine, not for ${webUrl}.`,
    );
  }
  // Goes one way only: a key or secret without MEDIA_URL is accepted.
  if (data.MEDIA_URL && !(data.MEDIA_KEY && data.MEDIA_SECRET)) {
    throw new Error('MEDIA_URL needs MEDIA_KEY and MEDIA_SECRET, with which calls are opened there.');
  }
  const { PUSH_PUBLIC_KEY: publicKey, PUSH_PRIVATE_KEY: privateKey } = data;
  // True as soon as one of the two is given, so half a pair is refused as well. With neither,
  // `pushKeys` stays undefined.
  if ((publicKey ?? privateKey) && !arePushKeys(publicKey, privateKey)) {
    throw new Error(
      'PUSH_PUBLIC_KEY and PUSH_PRIVATE_KEY must be a pair of VAPID keys. Without both settings one is made.',
    );
  }
  return {
    host: data.HOST,
    port: data.PORT,
    databaseUrl: data.DATABASE_URL,
    webUrl,
    dataFolder: resolve(data.DATA_FOLDER),
    controls,
    /** Holds the built client, if there is one. */
    clientFolder: resolve(data.CLIENT_FOLDER),
    tokenSecret: data.TOKEN_SECRET,
    trustedProxies: data.TRUSTED_PROXIES,
    smsUrl: data.SMS_URL,
    smsKey: data.SMS_KEY,
    smsPerHour: data.SMS_PER_HOUR,
    pushKeys: publicKey && privateKey ? { publicKey, privateKey } : undefined,
    /** Of an outside media server for calls. */
    mediaUrl: data.MEDIA_URL,
    mediaKey: data.MEDIA_KEY,
    mediaSecret: data.MEDIA_SECRET,
    /** Where browsers reach this machine with the sound of calls, when it is not by its own addresses. */
    mediaAddresses: data.MEDIA_ADDRESSES,
    coachLaunched: data.COACH === 'on',
    coachModel: data.COACH_MODEL_URL
      ? { url: data.COACH_MODEL_URL, name: data.COACH_MODEL_NAME, key: data.COACH_MODEL_KEY }
      : undefined,
    coachCallsPerDay: data.COACH_CALLS_PER_DAY,
    analyticsHosts: data.ANALYTICS_HOSTS,
  };
}

/**
 * Derives the public key from the private one and compares it with the given one, so two valid
 * keys from different pairs fail too.
 */
function arePushKeys(publicKey = '', privateKey = ''): boolean {
  const pair = createECDH('prime256v1');
  try {
    pair.setPrivateKey(Buffer.from(privateKey, 'base64url'));
  } catch {
    // Bytes that are no private key on this curve make `setPrivateKey` throw; false lets the
    // caller answer with its own sentence.
    return false;
  }
  // The derived key has no padding, so any `=` at the end of the given one is cut before the texts
  // are compared.
  return pair.getPublicKey('base64url') === publicKey.replace(/=+$/, '');
}

/** `mkdirSync` with `recursive` does not return in Node 20 where nobody can make a folder, as in `/proc`. */
export function createDataFolder(path: string) {
  // Ends the climb at the first ancestor that exists. With only /srv there, /srv/a/b makes /srv/a
  // and then /srv/a/b.
  if (existsSync(path)) return;
  createDataFolder(dirname(path));
  try {
    mkdirSync(path);
  } catch (error) {
    if (!existsSync(path)) throw error; // else another server has just made it
  }
}

/** A random secret, made at the first start. */
export const keptSecret = (folder: string) =>
  keptFile(join(folder, 'token-secret'), () => randomBytes(32).toString('base64url'));
