import { BaseKeyProvider } from 'livekit-client';
import { KEYRING_SIZE } from '#contract/rules/voice';

/** Hands the key that all in a call share to the media client, each generation in a slot of its own. */
export class GenerationKeyProvider extends BaseKeyProvider {
  constructor() {
    super({
      sharedKey: true,
      ratchetWindowSize: 0,
      keyringSize: KEYRING_SIZE,
      keySize: 128,
      failureTolerance: -1, // without limit
    });
  }

  async install(generation: number, bytes: Uint8Array<ArrayBuffer>) {
    const key = await crypto.subtle.importKey('raw', bytes, 'HKDF', false, ['deriveBits', 'deriveKey']);
    this.onSetEncryptionKey(key, undefined, generation % KEYRING_SIZE);
  }
}
