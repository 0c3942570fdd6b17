/*
 * Turns a user into the reduced copy that may be stored on the device, and reads such a copy back.
 * Both directions name their fields one by one and mask the phone, so neither an extra field nor a
 * full number gets through.
 */
import type { DisplayCopy, UserRecord } from '#contract/identity';
import { AccountStatus, UserRole } from '#contract/rules/user';
import { isObject } from '../api/envelope';

export { AccountStatus, UserRole };
export type { DisplayCopy, UserRecord };

/** The record that was stored as a display copy, or null when it is none. */
export function parseUserRecord(stored: string | null | undefined): DisplayCopy | null {
  try {
    // A missing value becomes an empty text, which JSON.parse rejects, so it ends in the catch
    // like broken JSON.
    const record: unknown = JSON.parse(stored ?? '');
    if (!isObject(record) || Array.isArray(record)) return null;
    const fields = record as Record<string, unknown>;
    const { id, username, handle, avatarUrl, avatarPreset, role, status } = fields;
    // The id is the one field without a fallback; a record lacking it is no user.
    if (typeof id !== 'string' || !id) return null;
    const text = (name: string) => (typeof fields[name] === 'string' ? fields[name] : '');
    return {
      id,
      firstName: text('firstName'),
      lastName: text('lastName'),
      fullName: text('fullName'),
      ...(typeof username === 'string' && username && { username }),
      handle: typeof handle === 'string' ? handle : null,
      ...(typeof avatarUrl === 'string' && avatarUrl && { avatarUrl }),
      avatarPreset: typeof avatarPreset === 'string' ? avatarPreset : null,
      role: typeof role === 'number' ? role : UserRole.Student,
      status: typeof status === 'number' ? status : AccountStatus.Active,
      phone: maskPhone(text('phone')),
    };
  } catch {
    return null;
  }
}

/** The only form in which a user is written to the device. */
export function displayCopy(user: DisplayCopy): DisplayCopy {
  // A whole UserRecord fits the parameter type as well, so the fields are picked by name;
  // spreading the user would also store createdAt.
  const {
    id,
    firstName,
    lastName,
    fullName,
    username,
    handle,
    avatarUrl,
    avatarPreset,
    role,
    status,
    phone,
  } = user;
  return {
    id,
    firstName,
    lastName,
    fullName,
    ...(username && { username }),
    handle,
    ...(avatarUrl && { avatarUrl }),
    avatarPreset,
    role,
    status,
    phone: maskPhone(phone),
  };
}

/** Keeps the last four characters. */
export function maskPhone(phone: string | null | undefined): string {
  const text = (phone ?? '').trim();
  // A text of four characters or fewer is masked completely: "1234" becomes "****". Masking twice
  // changes nothing, so a stored copy can be masked again when it is read.
  const shown = text.length > 4 ? text.slice(-4) : '';
  return '*'.repeat(text.length - shown.length) + shown;
}
