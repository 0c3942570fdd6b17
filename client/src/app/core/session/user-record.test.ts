/*
 * Checks that a stored user is read back field by field with safe defaults, that unusable input
 * gives null, and how phone numbers are masked.
 */
import { expect, it } from 'vitest';
import { maskPhone, parseUserRecord } from './user-record';

it('takes of a stored record what is sound, and nothing else', () => {
  // The text role falls back to 0, the empty username is left out, and the unknown passwordHint is
  // dropped.
  const stored = { id: 'u1', phone: '09123456789', role: 'teacher', username: '', passwordHint: 'x' };
  expect(parseUserRecord(JSON.stringify(stored))).toEqual({
    id: 'u1',
    firstName: '',
    lastName: '',
    fullName: '',
    handle: null,
    avatarPreset: null,
    role: 0,
    status: 1,
    phone: '*******6789',
  });
});

it.each([null, '', '{', 'null', '[]', '{"id":7}', '{"id":""}'])('finds no user in %s', stored => {
  expect(parseUserRecord(stored)).toBeNull();
});

it.each([
  ['1234', '****'],
  [' ', ''],
  ['+989123456789', '*********6789'],
  ['*********6789', '*********6789'],
])('masks %s', (phone, masked) => {
  expect(maskPhone(phone)).toBe(masked);
});
