/**
 * Names the pomodoro's phases and sets the limits of their lengths, the number of work sessions
 * before a long break, and a guard that narrows unknown values to a phase.
 */
export type PomodoroPhase = 'work' | 'shortBreak' | 'longBreak';

/** In minutes. */
export const phaseBounds: Record<PomodoroPhase, { initial: number; min: number; max: number; step: number }> =
  {
    work: { initial: 25, min: 5, max: 90, step: 5 },
    shortBreak: { initial: 5, min: 1, max: 30, step: 1 },
    longBreak: { initial: 15, min: 5, max: 60, step: 5 },
  };

export const SESSIONS_PER_CYCLE = 4;

export const isPhase = (value: unknown): value is PomodoroPhase =>
  value === 'work' || value === 'shortBreak' || value === 'longBreak';
