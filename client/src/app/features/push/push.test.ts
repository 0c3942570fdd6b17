/*
 * Checks the push helpers as plain functions, with no Angular set-up. The tables pair an input
 * with the one result expected of it, and the key tests build their own key. Refused links and
 * replies give null instead of throwing.
 */
import { expect, test } from 'vitest';
import { pushDeviceLabel, pushTargetUrl } from './push-device';
import { classifyNativePushError } from './push-failures';
import { isValidVapidKey, vapidKeyFromReply } from './server-key';

/**
 * A leading 4 and 64 more bytes make 65, which base64 writes as 88 characters with one "="; 87
 * remain without it.
 */
const point = btoa('\u0004' + 'a'.repeat(64)).replace(/=+$/, '');

test.each([
  ['/calendar?day=1', '/calendar?day=1'],
  ['//other.example/x', null],
  ['/\\other.example', null],
  [' https://ketavo.example/a?b#c ', '/a?b#c'],
  ['https://other.example/a', null],
  ['https://ketavo.example//other.example/a', null],
  ['javascript:alert(1)', null],
  [undefined, null],
])('a notification with %s opens %s', (url, target) => {
  expect(pushTargetUrl(url, ['ketavo.example'])).toBe(target);
});

test('takes only keys that a browser can subscribe with', () => {
  expect(point).toHaveLength(87);
  expect(isValidVapidKey(point)).toBe(true);
  // In turn: 86 characters decode to 64 bytes, 88 to 66, then the length is right but the first
  // byte is 5, and the empty text fails the pattern.
  for (const wrong of [point.slice(1), point + 'A', btoa('\u0005' + 'a'.repeat(64)).replace(/=+$/, ''), '']) {
    expect(isValidVapidKey(wrong)).toBe(false);
  }
  expect(vapidKeyFromReply(` ${point} `)).toBe(point);
  expect(vapidKeyFromReply({ enabled: false, publicKey: point })).toBeNull();
});

test('names the browser, not those it descends from', () => {
  const edge = 'Mozilla/5.0 (Linux; Android 10) AppleWebKit/537 Chrome/120 Safari/537 Edg/120';
  expect(pushDeviceLabel('web', edge)).toBe('اج روی اندروید');
  expect(pushDeviceLabel('ios')).toBe('اپلیکیشن iOS');
});

test.each([
  ['Default FirebaseApp is not initialized', 'firebase-missing'],
  ['SERVICE_NOT_AVAILABLE', 'no-google-services'],
  [new Error('java.net.UnknownHostException'), 'offline'],
  ['whatever', 'device-register'],
])('understands the phone’s %s', (error, failure) => {
  expect(classifyNativePushError(error)).toBe(failure);
});
