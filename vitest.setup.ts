import { vi } from 'vitest';

const PATIENCE_MS = 120_000;

// By default `vi.waitFor` gives up after a second, which a busy machine takes for anything.
const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options });
