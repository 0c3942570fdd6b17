import { HOUR_MS } from '#contract/rules/tehran-day';

/** Of a day, and of study without a rest: far more than anybody studies, and less than a timer that was forgotten. */
const MAX_SECONDS = 16 * 3600;
const REST_MS = 3 * HOUR_MS;

/** Timed study without a rest, so far. */
export interface UnbrokenStudy {
  seconds: number;
  until: Date | null;
}

/** How much of each entry of a day earns no XP, and the run at the end of the day. They are in the order of time. */
export function limitEarning(
  entries: readonly { startedAt: Date; endedAt: Date; seconds: number }[],
  before: UnbrokenStudy,
): { unearned: number[]; run: UnbrokenStudy } {
  let { seconds: inRun, until } = before;
  let inDay = 0;
  const unearned = entries.map(({ startedAt, endedAt, seconds }) => {
    if (!until || startedAt.getTime() - until.getTime() >= REST_MS) inRun = 0;
    const earned = Math.max(0, Math.min(seconds, MAX_SECONDS - inRun, MAX_SECONDS - inDay));
    inRun += seconds;
    inDay += seconds;
    if (!until || endedAt > until) until = endedAt;
    return seconds - earned;
  });
  return { unearned, run: { seconds: inRun, until } };
}
