import { shareMinutes, type TimerRun } from './day-pieces';
import { MINUTE_MS } from './tehran-day';

/** Runs from the start of the first to the end of the last. */
interface RunStretch extends TimerRun {
  runs: TimerRun[];
}

// Both lists are in order, and none of their runs lies over another. A day may have thousands: so each is looked at once.

/** What is left of the runs. */
function without(runs: readonly TimerRun[], taken: readonly TimerRun[]): TimerRun[] {
  const left: TimerRun[] = [];
  let next = 0;
  for (const { start, end } of runs) {
    while (next < taken.length && taken[next]!.end <= start) next++;
    let from = start;
    for (let i = next; i < taken.length && taken[i]!.start < end; i++) {
      left.push({ start: from, end: taken[i]!.start });
      from = taken[i]!.end;
    }
    left.push({ start: from, end });
  }
  return left.filter(({ start, end }) => end - start > 1); // a day's last piece ends 1 ms before midnight
}

/** Runs stay together unless something else happened between them. */
function apart(runs: readonly TimerRun[], elsewhere: readonly TimerRun[]): RunStretch[] {
  const stretches: RunStretch[] = [];
  let next = 0;
  for (const run of runs) {
    const last = stretches.at(-1);
    while (last && next < elsewhere.length && elsewhere[next]!.end <= last.end) next++;
    if (last && !(next < elsewhere.length && elsewhere[next]!.start < run.start)) {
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

export interface TimedPart extends RunStretch {
  minutes: number;
}

/**
 * In milliseconds: too short for other study. What is studied in a day has few longer ones, however often a device says
 * that its timer was paused.
 */
const SHORTEST_PAUSE = 10_000;

function withoutShortPauses(runs: readonly TimerRun[]): TimerRun[] {
  const joined: TimerRun[] = [];
  for (const { start, end } of runs) {
    const last = joined.at(-1);
    if (last && start - last.end < SHORTEST_PAUSE) last.end = end;
    else joined.push({ start, end });
  }
  return joined;
}

/** Where nobody knows when the timer ran, it did all the time. */
export function timedPart(
  range: TimerRun,
  minutes: number,
  runs: readonly TimerRun[] | null | undefined,
): TimedPart {
  const inside = withoutShortPauses(runsWithin(runs ?? [], range));
  return { ...range, minutes, runs: inside.length ? inside : [range] };
}

export const isPaused = ({ start, end, runs }: TimerRun & { runs: readonly TimerRun[] }) =>
  lengthOf(runs) < end - start;

/** What a timer measured without the time in which other study ran. Parts of less than half a minute go. */
export function freeParts(sent: TimedPart, busy: readonly TimerRun[]): TimedPart[] {
  const taken = runsWithin(busy, sent);
  if (!taken.length) return [sent];
  const ran = lengthOf(sent.runs);
  const free = without(sent.runs, taken);
  const pace = Math.min(1, (sent.minutes * MINUTE_MS) / ran); // lower where nobody knows when the pauses were
  const minutes = sent.minutes - ((ran - lengthOf(free)) / MINUTE_MS) * pace;
  return partsOf(free, taken, Math.round(minutes));
}

/** The same minutes, without the pauses in which there was other study. */
export function cutAround(stored: TimedPart, others: readonly TimerRun[]): TimedPart[] {
  const between = runsWithin(others, stored);
  return between.length ? partsOf(stored.runs, between, stored.minutes) : [stored];
}

function partsOf(runs: readonly TimerRun[], others: readonly TimerRun[], minutes: number): TimedPart[] {
  const stretches = apart(runs, others);
  const shares = shareMinutes(
    stretches.map(stretch => lengthOf(stretch.runs)),
    minutes,
  );
  return stretches.flatMap((stretch, i) => (shares[i] ? [{ ...stretch, minutes: shares[i] }] : []));
}
