import { computed, signal } from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { phaseBounds, SESSIONS_PER_CYCLE, type PomodoroPhase } from './phases';
import { StudyRun } from './study-run';

/** Work phases and breaks. A running phase is a deadline on the clock, so it ends in time without being watched. */
export class Pomodoro {
  readonly mins = {
    work: signal(phaseBounds.work.initial),
    shortBreak: signal(phaseBounds.shortBreak.initial),
    longBreak: signal(phaseBounds.longBreak.initial),
  };
  readonly phase = signal<PomodoroPhase>('work');
  readonly session = signal(1);
  readonly completedWorkSessions = signal(0);
  readonly subject = signal('');
  readonly secondsLeft = signal(phaseBounds.work.initial * 60);
  readonly deadline = signal<number | undefined>(undefined);
  readonly running = computed(() => this.deadline() !== undefined);
  readonly phaseTotal = computed(() => this.mins[this.phase()]() * 60);
  work = new StudyRun();

  start(now: number) {
    if (this.running()) return;
    this.deadline.set(now + this.secondsLeft() * 1000);
    if (this.phase() === 'work') this.work.open(now);
  }

  /** Brings the seconds up to the clock. Returns the deadline when it has been reached. */
  sync(now: number): number | undefined {
    const deadline = this.deadline();
    if (deadline === undefined) return undefined;
    this.secondsLeft.set(Math.max(0, Math.ceil((deadline - now) / 1000)));
    return now >= deadline ? deadline : undefined;
  }

  /** Stops the clock of the phase. Only what was worked until `end` counts. */
  halt(end: number) {
    this.deadline.set(undefined);
    this.work.close(end);
  }

  /** Goes on to the next phase, which waits to be started. */
  next(credited: boolean) {
    if (credited) this.completedWorkSessions.update(count => count + 1);
    const phase = this.phase();
    if (phase === 'work') {
      const completed = this.completedWorkSessions();
      const long = completed > 0 && completed % SESSIONS_PER_CYCLE === 0;
      this.phase.set(long ? 'longBreak' : 'shortBreak');
      if (!long) this.session.update(session => Math.min(session + 1, SESSIONS_PER_CYCLE));
    } else {
      if (phase === 'longBreak') this.session.set(1);
      this.phase.set('work');
    }
    this.dropRun();
  }

  reset() {
    this.phase.set('work');
    this.session.set(1);
    this.completedWorkSessions.set(0);
    this.dropRun();
  }

  dropRun() {
    this.deadline.set(undefined);
    this.work.clear();
    this.secondsLeft.set(this.phaseTotal());
  }

  setMins(phase: PomodoroPhase, minutes: number, now: number) {
    const { min, max } = phaseBounds[phase];
    this.mins[phase].set(clamp(Math.round(minutes), min, max));
    if (phase !== this.phase()) return;
    const seconds = this.phaseTotal();
    if (!this.running()) this.secondsLeft.set(seconds);
    else if (this.secondsLeft() > seconds) {
      this.secondsLeft.set(seconds); // a running phase can only be shortened
      this.deadline.set(now + seconds * 1000);
    }
  }
}
