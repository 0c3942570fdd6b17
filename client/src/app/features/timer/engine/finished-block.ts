import { splitBlockByDay, type ActivityPiece, type TimerRun } from '#contract/rules/day-pieces';
import { runsWithin } from '#contract/rules/timer-runs';
import type { ActivityFields } from '#app/features/study/activity-record';

/** "focus" is a work phase of the pomodoro, "live" a run of the stopwatch. */
export type TimerMode = 'focus' | 'live';

/** Studied time of at least one credited minute that waits to be logged. */
export interface FinishedBlock {
  mode: TimerMode;
  minutes: number;
  start: Date;
  end: Date;
  subject: string;
  pieces: ActivityPiece[];
  /** When the timer ran. Pieces reach over its pauses. */
  runs: TimerRun[];
  /** What the student has told of it. It could not be saved yet. */
  told?: ActivityFields;
  /** The student goes on, and it is sent by itself. */
  isAside?: boolean;
  /**
   * It may have been sent, and its times are the server's. They stay as they are, since the server knows a piece again
   * by them.
   */
  isServerTime?: boolean;
}

/** Half a minute counts as one. */
export function creditedMinutes(ms: number, most = Infinity): number {
  return Math.min(most, Math.round(Math.max(0, ms) / 60_000));
}

export const rangeOf = ({ start, end }: Pick<ActivityPiece, 'start' | 'end'>): TimerRun => ({
  start: start.getTime(),
  end: end.getTime(),
});

export const earlierBy =
  (ms: number) =>
  ({ start, end }: TimerRun): TimerRun => ({ start: start - ms, end: end - ms });

/** As it would be had the clock been so much earlier. A piece may belong to two days then. */
export function movedBack(block: FinishedBlock, ms: number): FinishedBlock {
  if (!ms) return block;
  const runs = block.runs.map(earlierBy(ms));
  const pieces = block.pieces.flatMap(piece => {
    const range = earlierBy(ms)(rangeOf(piece));
    const { start, end } = range;
    const stretch = { start: new Date(start), end: new Date(end), minutes: piece.minutes };
    return splitBlockByDay({ ...stretch, runs: runsWithin(runs, range) });
  });
  const [start, end] = [block.start, block.end].map(time => new Date(time.getTime() - ms));
  return { ...block, start: start!, end: end!, runs, pieces };
}
