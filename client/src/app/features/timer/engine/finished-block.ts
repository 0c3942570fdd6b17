import type { TimerRun } from '#contract/rules/day-pieces';
import type { ActivityFields } from '#app/features/study/activity-record';

/** "focus" is a work phase of the pomodoro, "live" a run of the stopwatch. */
export type TimerMode = 'focus' | 'live';

/** Studied time of at least one credited minute that waits to be logged, in times of this device's clock. */
export interface FinishedBlock extends TimerRun {
  /** Also on the server, which stores it once. */
  id: string;
  mode: TimerMode;
  minutes: number;
  subject: string;
  /** When the timer ran. */
  runs: TimerRun[];
  /** By how much the clock was ahead of the server's, as soon as that is known. */
  aheadMs?: number;
  /** What the student has told of it so far. */
  told?: ActivityFields;
  /** The student wants it saved. It is sent by itself until it is. */
  isAside?: boolean;
  /** The server may have it under this id, with what was told then. */
  isTried?: boolean;
}

/** Half a minute counts as one. */
export function creditedMinutes(ms: number, most = Infinity): number {
  return Math.min(most, Math.round(Math.max(0, ms) / 60_000));
}

export const earlierBy =
  (ms: number) =>
  <Run extends TimerRun>(run: Run): Run => ({ ...run, start: run.start - ms, end: run.end - ms });
