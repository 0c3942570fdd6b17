import { shareMinutes, splitBlockByDay, type ActivityPiece, type TimerRun } from '#contract/rules/day-pieces';
import { apart, lengthOf, type RunStretch, without } from '#contract/rules/timer-runs';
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

const split = ({ start, end, runs }: RunStretch, minutes: number) =>
  splitBlockByDay({ start: new Date(start), end: new Date(end), minutes, runs });

const sum = (numbers: readonly number[]) => numbers.reduce((all, number) => all + number, 0);
