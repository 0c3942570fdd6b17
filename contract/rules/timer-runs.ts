import type { TimerRun } from './day-pieces';

/** Runs from the start of the first to the end of the last. */
export interface RunStretch extends TimerRun {
  runs: TimerRun[];
}

/** What is left of the runs. */
export function without(runs: readonly TimerRun[], taken: TimerRun): TimerRun[] {
  return runs
    .flatMap(({ start, end }) => [
      { start, end: Math.min(end, taken.start) },
      { start: Math.max(start, taken.end), end },
    ])
    .filter(({ start, end }) => end - start > 1); // a day's last piece ends 1 ms before midnight
}

/** Runs stay together unless something else happened between them. */
export function apart(runs: readonly TimerRun[], elsewhere: readonly TimerRun[]): RunStretch[] {
  const stretches: RunStretch[] = [];
  for (const run of runs) {
    const last = stretches.at(-1);
    if (last && !elsewhere.some(other => other.start < run.start && last.end < other.end)) {
      last.runs.push(run);
      last.end = run.end;
    } else stretches.push({ ...run, runs: [run] });
  }
  return stretches;
}

/** The parts of the runs within a range, in order and none over another. */
export function runsWithin(runs: readonly TimerRun[], range: TimerRun): TimerRun[] {
  const inside: TimerRun[] = [];
  for (const run of [...runs].sort((a, b) => a.start - b.start)) {
    const start = Math.max(run.start, inside.at(-1)?.end ?? range.start);
    const end = Math.min(run.end, range.end);
    if (start < end) inside.push({ start, end });
  }
  return inside;
}

export const lengthOf = (runs: readonly TimerRun[]) =>
  runs.reduce((length, { start, end }) => length + end - start, 0);
