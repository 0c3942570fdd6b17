import { defineConfig } from 'vitest/config';

// A page for each file, or what one leaves on it meets whichever happens to run next.
export default defineConfig({
  test: { isolate: true, testTimeout: 60_000, expect: { poll: { timeout: 20_000 } } },
});
