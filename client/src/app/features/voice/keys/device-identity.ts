import { InjectionToken } from '@angular/core';
import { type DBSchema, openDB } from 'idb';
import { VoiceError } from '../voice-error';

/** By it the others seal the key of a call for this device. The private key never leaves the browser. */
export interface DeviceIdentity {
  id: string;
  keys: CryptoKeyPair;
}

interface KeyDatabase extends DBSchema {
  identity: { key: string; value: DeviceIdentity };
}

const CURRENT = 'current';

export const E2EE_DEVICE_LOADER = new InjectionToken<() => Promise<DeviceIdentity>>('E2EE_DEVICE_LOADER', {
  providedIn: 'root',
  factory: () => loadDeviceIdentity,
});

async function loadDeviceIdentity(): Promise<DeviceIdentity> {
  // Both are missing on pages without https.
  if (!globalThis.indexedDB || !globalThis.crypto?.subtle) {
    throw new VoiceError('E2eeInitializationFailed', 'secure key storage is unavailable');
  }
  const database = await openDB<KeyDatabase>('ketavo-voice-keys', 1, {
    upgrade: created => void created.createObjectStore('identity'),
  });
  try {
    const kept = await database.get('identity', CURRENT);
    if (kept?.id && kept.keys.privateKey && kept.keys.publicKey) return kept;
    const keys = await crypto.subtle.generateKey({ name: 'ECDH', namedCurve: 'P-256' }, false, ['deriveKey']);
    const identity = { id: crypto.randomUUID(), keys };
    await database.put('identity', identity, CURRENT);
    return identity;
  } finally {
    database.close();
  }
}
