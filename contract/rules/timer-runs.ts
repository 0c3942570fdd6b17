import { shareMinutes, type TimerRun } from './day-pieces';
import { MINUTE_MS } from './tehran-day';

/** Runs from the start of the first to the end of the last. */
interface RunStretch extends TimerRun {
  runs: TimerRun[];
}

/** What is left of the runs. */
function without(runs: readonly TimerRun[], taken: TimerRun): TimerRun[] {
  return runs
    .flatMap(({ start, end }) => [
      { start, end: Math.min(end, taken.start) },
      { start: Math.max(start, taken.end), end },
    ])
    .filter(({ start, end }) => end - start > 1); // a day's last piece ends 1 ms before midnight
}

/** Runs stay together unless something else happened between them. */
function apart(runs: readonly TimerRun[], elsewhere: readonly TimerRun[]): RunStretch[] {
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

export interface TimedPart extends RunStretch {
  minutes: number;
}

/** Where nobody knows when the timer ran, it did all the time. */
export function timedPart(
  range: TimerRun,
  minutes: number,
  runs: readonly TimerRun[] | null | undefined,
): TimedPart {
  const inside = runsWithin(runs ?? [], range);
  return { ...range, minutes, runs: inside.length ? inside : [range] };
}

export const isPaused = ({ start, end, runs }: TimerRun & { runs: readonly TimerRun[] }) =>
  lengthOf(runs) < end - start;

/** What a timer measured without the time in which other study ran. Parts of less than half a minute go. */
export function freeParts(sent: TimedPart, busy: readonly TimerRun[]): TimedPart[] {
  if (!isAmong(sent, busy)) return [sent];
  const ran = lengthOf(sent.runs);
  const free = busy.reduce(without, sent.runs);
  const pace = Math.min(1, (sent.minutes * MINUTE_MS) / ran); // lower where nobody knows when the pauses were
  const taken = ((ran - lengthOf(free)) / MINUTE_MS) * pace;
  return partsOf(free, busy, Math.round(sent.minutes - taken));
}

/** The same minutes, without the pauses in which there was other study. */
export function cutAround(stored: TimedPart, others: readonly TimerRun[]): TimedPart[] {
  return isAmong(stored, others) ? partsOf(stored.runs, others, stored.minutes) : [stored];
}

const isAmong = ({ start, end }: TimerRun, others: readonly TimerRun[]) =>
  others.some(other => other.start < end && start < other.end);

function partsOf(runs: readonly TimerRun[], others: readonly TimerRun[], minutes: number): TimedPart[] {
  const stretches = apart(runs, others);
  const shares = shareMinutes(
    stretches.map(stretch => lengthOf(stretch.runs)),
    minutes,
  );
  return stretches.flatMap((stretch, i) => (shares[i] ? [{ ...stretch, minutes: shares[i] }] : []));
}
