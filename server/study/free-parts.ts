/*
 * Cuts the time of other study out of a new activity, and shares the minutes that are left among
 * the stretches that remain.
 */
import { shareMinutes, type TimerRun } from '#contract/rules/day-pieces';
import { apart, lengthOf, runsWithin, without } from '#contract/rules/timer-runs';
import type { NewActivity } from '#contract/study';

export interface FreePart {
  startedAt: Date;
  endedAt: Date;
  durationMinutes: number;
}

/** What a timer measured beside other study, with its share of the minutes. Parts of less than half a minute go. */
export function freeParts(
  { startedAt, endedAt, durationMinutes, runs: sent = [] }: NewActivity,
  others: readonly TimerRun[],
): FreePart[] {
  if (!others.length) return [{ startedAt, endedAt, durationMinutes }];
  const whole = { start: startedAt.getTime(), end: endedAt.getTime() };
  const known = runsWithin(sent, whole);
  // Without known runs inside the activity's time, all of that time counts as one run.
  const runs = known.length ? known : [whole];
  const stretches = apart(others.reduce(without, runs), others);
  const lengths = stretches.map(stretch => lengthOf(stretch.runs));
  const free = lengths.reduce((sum, length) => sum + length, 0);
  // The minutes shrink with the free time: 50 minutes over a run of 60, with 15 of it taken, leave
  // round(50 * 45 / 60) = 38 to share.
  const minutes = shareMinutes(lengths, Math.round((durationMinutes * free) / lengthOf(runs)));
  return stretches.flatMap(({ start, end }, i) =>
    minutes[i] ? [{ startedAt: new Date(start), endedAt: new Date(end), durationMinutes: minutes[i] }] : [],
  );
}
