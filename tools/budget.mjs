/*
 * Weighs the built screens against client/budgets.json. The start files, which count for every
 * screen, are added to a screen's own, and the sum is held against the limit for signed-in screens
 * or for first visits. The result is printed and returned as a boolean, leaving it to the caller
 * to stop.
 */
import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { findStartFiles } from './start-page.mjs';

/** Adds up what each screen loads, with nothing in the browser yet, and says which weigh too much. */
export function checkBudget(folder, screens) {
  const { firstVisit, signedInScreen } = JSON.parse(readFileSync('client/budgets.json', 'utf8'));
  const start = ['index.html', 'icons/sprite.svg', ...Object.values(findStartFiles(folder))];

  const sizes = screens.map(({ path, guards, files }) => {
    const bytes = [...start, ...files].reduce((sum, name) => sum + sentSize(join(folder, name)), 0);
    const { kB } = guards.includes('authGuard') ? signedInScreen : firstVisit;
    return { path, limit: kB, kB: bytes / 1000, spare: kB - bytes / 1000 };
  });
  sizes.sort((one, other) => one.spare - other.spare);
  const tooLarge = sizes.filter(({ spare }) => spare < 0);
  // When nothing is over, the tightest screen is still told: with 4 and 30 kB to spare, the first.
  for (const { path, kB, limit } of tooLarge.length ? tooLarge : sizes.slice(0, 1)) {
    console.log(`/${path} takes ${kB.toFixed()} kB of the ${limit} that client/budgets.json allows.`);
  }
  return tooLarge.length === 0;
}

/**
 * Prefers the Brotli copy, so compression has to come before this check.
 */
const sentSize = path => statSync(existsSync(`${path}.br`) ? `${path}.br` : path).size;
