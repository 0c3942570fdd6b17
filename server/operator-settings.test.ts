/*
 * Checks how `readSettings` treats an environment: the defaults, a table of environments it must
 * refuse, and values it must take and tidy up. Push keys are made by `newPushKeys`, so the check
 * of the pair meets real ones.
 */
import { expect, test } from 'vitest';
import { newPushKeys } from './notifications/push/push-keys';
import { readSettings } from './operator-settings';

const { publicKey, privateKey } = newPushKeys();

test('starts without any setting, and takes empty ones for none', () => {
  // Both empty values are dropped before the check, so PORT falls back to 4000 and the web address
  // is built from the default host and port.
  expect(readSettings({ DATABASE_URL: '', PORT: '' })).toMatchObject({
    port: 4000,
    webUrl: 'http://127.0.0.1:4000',
    databaseUrl: undefined,
    controls: false,
    trustedProxies: ['loopback'],
  });
});

test.each([
  [{ TOKEN_SECRET: '' }, 'TOKEN_SECRET must have at least 32 characters'],
  [{ TOKEN_SECRET: 'secret' }, 'TOKEN_SECRET must have at least 32 characters'],
  [{ PORT: 'http' }, 'PORT must be a number'],
  [{ PORT: '70000' }, 'PORT must be a number'],
  [{ DATABASE_URL: 'localhost' }, 'DATABASE_URL must begin with postgres://'],
  [{ WEB_URL: 'example.org' }, 'WEB_URL must be an address'],
  [{ WEB_URL: 'https://example.org/app' }, 'WEB_URL must be an address without a path'],
  [{ CLIENT_FOLDER: '/nowhere' }, 'CLIENT_FOLDER holds no built client'],
  [{ PUSH_PUBLIC_KEY: publicKey }, 'must be a pair of VAPID keys'],
  [{ PUSH_PUBLIC_KEY: publicKey, PUSH_PRIVATE_KEY: 'secret' }, 'must be a pair of VAPID keys'],
  [
    { PUSH_PUBLIC_KEY: publicKey, PUSH_PRIVATE_KEY: newPushKeys().privateKey },
    'must be a pair of VAPID keys',
  ],
  [{ TRUSTED_PROXIES: 'loopback, nginx' }, 'TRUSTED_PROXIES must list addresses'],
  [{ MEDIA_URL: 'media.example.org' }, 'MEDIA_URL must be an address'],
  [{ ANALYTICS_HOSTS: "'unsafe-inline'" }, 'ANALYTICS_HOSTS must list addresses'],
  [{ CONTROLS: 'yes' }, 'CONTROLS must be on or off'],
  [{ CONTROLS: 'on', WEB_URL: 'https://example.org' }, 'CONTROLS lets anybody'],
  [{ CONTROLS: 'on', HOST: '0.0.0.0' }, 'CONTROLS lets anybody'],
])('refuses to start with %j', (environment, sentence) => {
  // With a string, `toThrow` looks for a part of the message, so a row needs only some telling
  // words of the sentence.
  expect(() => readSettings(environment)).toThrow(sentence);
});

test('takes what makes sense', () => {
  // The slash at the end is cut, `[::1]` counts as this machine and so permits the controls, and
  // the space after the comma is trimmed.
  expect(
    readSettings({ CONTROLS: 'on', WEB_URL: 'http://[::1]:4200/', TRUSTED_PROXIES: '10.0.0.0/8, ::1' }),
  ).toMatchObject({ controls: true, webUrl: 'http://[::1]:4200', trustedProxies: ['10.0.0.0/8', '::1'] });
  expect(readSettings({ PUSH_PUBLIC_KEY: publicKey, PUSH_PRIVATE_KEY: privateKey })).toMatchObject({
    pushKeys: { publicKey, privateKey },
  });
});
