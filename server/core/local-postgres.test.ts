/*
 * Tries createSocketFolder on a real disk: with a missing folder, with its own from before, and
 * with two that somebody else could have prepared.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createSocketFolder } from './local-postgres';

test('the database lets itself be reached only through a folder of its own', () => {
  const folder = mkdtempSync(join(tmpdir(), 'sockets-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = (name: string) => join(folder, name);

  createSocketFolder(path('own'));
  createSocketFolder(path('own')); // left by the last run
  expect(statSync(path('own')).mode & 0o777).toBe(0o700);

  mkdirSync(path('open'));
  // The mode given to mkdir is cut by the umask, so only chmod surely opens the folder to
  // everybody.
  chmodSync(path('open'), 0o777);
  // The link leads to the folder accepted above, so it is refused for being a link.
  symlinkSync(path('own'), path('link'));
  for (const name of ['open', 'link']) {
    expect(() => createSocketFolder(path(name))).toThrow('Others may have made');
  }
});
