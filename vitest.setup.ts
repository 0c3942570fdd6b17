import { vi } from 'vitest';

// Without Node's types, which the client's compiler does not load.
const { process } = globalThis as unknown as {
  process: {
    env: Record<string, string | undefined>;
    getBuiltinModule: (name: 'node:crypto') => { webcrypto: Crypto };
  };
};

/** In a run of all tests the machine is busy, which makes it slow and not wrong. */
const PATIENCE_MS = process.env['PATIENCE'] ? 120_000 : 10_000;

// By default `vi.waitFor` gives up after a second.
const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options });

// What browsers have and the page of a client test lacks.
if (!crypto.subtle) {
  const { webcrypto } = process.getBuiltinModule('node:crypto');
  Object.defineProperty(globalThis, 'crypto', { value: webcrypto });
}
performance.getEntriesByType ??= () => [];
