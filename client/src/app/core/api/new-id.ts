import { HttpContextToken } from '@angular/common/http';

/** The key of a POST, in place of one that it gets by itself. */
export const NEW_ID = new HttpContextToken<string | undefined>(() => undefined);

/** A random UUID. Made by hand, as `crypto.randomUUID` is missing in pages without https. */
export function randomId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const digits = Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
