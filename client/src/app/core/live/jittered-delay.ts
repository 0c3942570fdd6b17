import { clamp } from '#contract/rules/clamp';

/** How long to wait before the given try, in ms: a quarter more or less, lest all clients return at once. */
export function jitteredDelay(table: readonly number[], attempt: number, random = Math.random): number {
  const delay = table[clamp(attempt, 0, table.length - 1)] ?? 0;
  return delay <= 0 ? 0 : Math.round(delay * (0.75 + 0.5 * random()));
}
