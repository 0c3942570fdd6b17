import { vi } from 'vitest';

/** In a run of all tests the machine is busy, which makes it slow and not wrong. */
const PATIENCE_MS = process.env['PATIENCE'] ? 120_000 : 10_000;

// By default `vi.waitFor` gives up after a second.
const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options });
