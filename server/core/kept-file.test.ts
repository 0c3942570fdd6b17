/*
 * Plays two starting processes within one by nesting a second call inside the first one's `make`,
 * so the race comes out the same on every run.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { keptFile } from './kept-file';

test('two processes that make a secret at the same moment keep the same one', () => {
  const folder = mkdtempSync(join(tmpdir(), 'test-secret-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'data', 'secret');
  const first = keptFile(path, () => {
    // Runs when the outer call has already found no file but has not linked its own; that link
    // then fails, and 'late' is dropped.
    keptFile(path, () => 'of the other process');
    return 'late';
  });
  expect(first).toBe('of the other process');
  expect(keptFile(path, () => 'new')).toBe(first);
  expect(readdirSync(join(folder, 'data'))).toEqual(['secret']);
});
