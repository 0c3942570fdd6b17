import { shareMinutes, splitBlockByDay, type ActivityPiece, type TimerRun } from '#contract/rules/day-pieces';
import { creditedMinutes } from './finished-block';
import type { StudyRun } from './study-run';

export interface StudiedStretch extends TimerRun {
  pieces: ActivityPiece[];
}

/**
 * What a finished run is worth. Both timers may run at the same time, but a minute is studied once and the
 * server refuses activities that overlap: what the other timer was credited is left out, and no stretch reaches
 * over a time in which the other one ran alone.
 */
export function studiedStretches(
  run: StudyRun,
  end: number,
  most: number,
  others: readonly TimerRun[],
): StudiedStretch[] {
  const start = run.beganAt(end);
  const elsewhere = [...run.taken, ...others].filter(other => other.start < end && start < other.end);
  const stretches = elsewhere.length
    ? apart(run.taken.reduce(without, run.runs), elsewhere)
    : [{ start, end, runs: run.runs }];
  const lengths = elsewhere.length ? stretches.map(({ runs }) => lengthOf(runs)) : [run.accumMs];
  const minutes = shareMinutes(lengths, creditedMinutes(sum(lengths), most));
  return stretches.map((stretch, index) => ({
    start: stretch.start,
    end: stretch.end,
    pieces: minutes[index] ? split(stretch, minutes[index]) : [],
  }));
}

/**
 * A piece without those of its pauses in which other study is logged. Null where that makes no stretch of it free,
 * or where the runs don't account for its minutes, as in an old record.
 */
export function cutAround(
  piece: ActivityPiece,
  runs: readonly TimerRun[],
  others: readonly TimerRun[],
): ActivityPiece[] | null {
  const [from, until] = [piece.start.getTime(), piece.end.getTime()];
  const own = runs
    .map(({ start, end }) => ({ start: Math.max(start, from), end: Math.min(end, until) }))
    .filter(({ start, end }) => start < end);
  const stretches = apart(own, others);
  const isWhole = stretches.some(({ start, end }) => start === from && end === until);
  const isFree = (stretch: TimerRun) =>
    !others.some(({ start, end }) => start < stretch.end && stretch.start < end);
  const lengths = stretches.map(({ runs }) => lengthOf(runs));
  if (isWhole || !stretches.some(isFree) || piece.minutes > sum(lengths) / 60_000 + 1) return null;
  const minutes = shareMinutes(lengths, piece.minutes);
  return stretches.flatMap((stretch, index) => (minutes[index] ? split(stretch, minutes[index]) : []));
}

/** What is left of the runs. */
export function without(runs: TimerRun[], taken: TimerRun): TimerRun[] {
  return runs
    .flatMap(({ start, end }) => [
      { start, end: Math.min(end, taken.start) },
      { start: Math.max(start, taken.end), end },
    ])
    .filter(({ start, end }) => end - start > 1); // a day's last piece ends 1 ms before midnight
}

interface Stretch extends TimerRun {
  runs: TimerRun[];
}

/** Runs stay together unless something else happened between them. */
function apart(runs: readonly TimerRun[], elsewhere: readonly TimerRun[]): Stretch[] {
  const stretches: Stretch[] = [];
  for (const run of runs) {
    const last = stretches.at(-1);
    if (last && !elsewhere.some(other => other.start < run.start && last.end < other.end)) {
      last.runs.push(run);
      last.end = run.end;
    } else stretches.push({ ...run, runs: [run] });
  }
  return stretches;
}

const split = ({ start, end, runs }: Stretch, minutes: number) =>
  splitBlockByDay({ start: new Date(start), end: new Date(end), minutes, runs });

const sum = (numbers: readonly number[]) => numbers.reduce((all, number) => all + number, 0);
const lengthOf = (runs: readonly TimerRun[]) => sum(runs.map(({ start, end }) => end - start));
