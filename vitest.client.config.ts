import { defineConfig } from 'vitest/config';

// A page for each file, or what one leaves on it meets whichever happens to run next.
export default defineConfig({
  test: {
    isolate: true,
    testTimeout: 300_000,
    expect: { poll: { timeout: process.env['PATIENCE'] ? 120_000 : 10_000 } },
  },
});
