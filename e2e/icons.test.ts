/*
 * Reads the sprite and the sources as plain text, without a browser, and reports icon names that
 * are used but have no symbol.
 */
import { expect, test } from '@playwright/test';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const source = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(html|ts)$/.test(name))
    .map(name => readFileSync(join(folder, name), 'utf8'))
    .join('\n');
const namesIn = (text: string, ...patterns: RegExp[]) =>
  patterns.flatMap(pattern => Array.from(text.matchAll(pattern), ([, name]) => name));

test('every icon that a screen names has been drawn', () => {
  const drawn = namesIn(readFileSync('client/public/icons/sprite.svg', 'utf8'), /<symbol id="([^"]+)"/g);
  const used = namesIn(
    source('client/src/app') + source('contract/rules'),
    /<app-icon\b[^>]*? name="([^"]+)"/g,
    /<use href="#([^"]+)"/g,
    /\bicon: '([^'/]+)'/g,
  );
  // If the patterns ever stopped matching, the list would be empty and the next check would pass
  // without testing anything.
  expect(used.length).toBeGreaterThan(50);
  expect(used.filter(name => !drawn.includes(name))).toEqual([]);
});
