import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // A page for each file, or what one leaves on it meets whichever happens to run next. Processes are shared, as one
    // for each file takes several times as long.
    pool: 'vmForks',
    testTimeout: 300_000,
    expect: { poll: { timeout: process.env['PATIENCE'] ? 120_000 : 10_000 } },
  },
});
