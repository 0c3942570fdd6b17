/*
 * Wraps a call's media key for one device and unwraps it there. Sealing makes a key pair for this
 * one copy, agrees on an AES key with the recipient's public key and encrypts with it; opening
 * reaches the same AES key from the device's private key and the public half sent along. Public
 * keys travel as base64 of their SPKI form, so export and import must keep to the same format and
 * curve.
 */
import { KEY_ALGORITHM } from '#contract/rules/voice';
import type { KeyRecipient, OwnKeyCopy, SealedKeyEntry } from '#contract/voice';
import { VoiceError } from '../voice-error';
import { fromBase64, toBase64 } from './base64';

const CURVE = { name: 'ECDH', namedCurve: 'P-256' };
const NONCE_BYTES = 12;

/** Encrypts the key of a call so that only one device can read it. */
export async function sealKey(
  mediaKey: Uint8Array<ArrayBuffer>,
  { userId, deviceId, algorithm, publicKey }: KeyRecipient,
): Promise<SealedKeyEntry> {
  if (algorithm !== KEY_ALGORITHM) {
    throw new VoiceError('E2eeInitializationFailed', 'unsupported recipient key');
  }
  // The private half is dropped after this call, so the recipient can open the copy only with the
  // public half returned below.
  const once = await crypto.subtle.generateKey(CURVE, false, ['deriveKey']);
  const wrappingKey = await agree(once.privateKey, publicKey, 'encrypt');
  const iv = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  // GCM adds a tag of 16 bytes: a media key of 16 bytes becomes 32, or 44 characters of base64.
  const wrapped = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, wrappingKey, mediaKey);
  return {
    recipientUserId: userId,
    recipientDeviceId: deviceId,
    ephemeralPublicKeyBase64: await exportPublicKey(once.publicKey),
    nonceBase64: toBase64(iv),
    wrappedKeyBase64: toBase64(wrapped),
  };
}

export async function openCopy(
  { ephemeralPublicKey, nonce, wrappedKey }: OwnKeyCopy,
  privateKey: CryptoKey,
): Promise<Uint8Array<ArrayBuffer>> {
  const wrappingKey = await agree(privateKey, ephemeralPublicKey, 'decrypt');
  const algorithm = { name: 'AES-GCM', iv: fromBase64(nonce) };
  // Rejects when the private key, nonce or ciphertext does not belong together, rather than giving
  // wrong bytes.
  return new Uint8Array(await crypto.subtle.decrypt(algorithm, wrappingKey, fromBase64(wrappedKey)));
}

export async function exportPublicKey(key: CryptoKey): Promise<string> {
  return toBase64(await crypto.subtle.exportKey('spki', key));
}

async function agree(ours: CryptoKey, theirs: string, usage: 'encrypt' | 'decrypt'): Promise<CryptoKey> {
  const publicKey = await crypto.subtle.importKey('spki', fromBase64(theirs), CURVE, false, []);
  const algorithm = { name: 'ECDH', public: publicKey };
  return crypto.subtle.deriveKey(algorithm, ours, { name: 'AES-GCM', length: 128 }, false, [usage]);
}
