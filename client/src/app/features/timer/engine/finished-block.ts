import type { ActivityPiece, TimerRun } from '#contract/rules/day-pieces';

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
}

/** Half a minute counts as one. */
export function creditedMinutes(ms: number, most = Infinity): number {
  return Math.min(most, Math.round(Math.max(0, ms) / 60_000));
}
