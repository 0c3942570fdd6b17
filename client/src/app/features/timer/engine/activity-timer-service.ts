import { computed, Injectable, signal } from '@angular/core';
import { splitBlockByDay, type ActivityPiece } from '#contract/rules/day-pieces';
import { creditedMinutes, type FinishedBlock, type TimerMode } from './finished-block';
import { phaseBounds, SESSIONS_PER_CYCLE, type PomodoroPhase } from './phases';
import { Pomodoro } from './pomodoro';
import { Stopwatch } from './stopwatch';
import type { StudyRun } from './study-run';

const CIRCUMFERENCE = 2 * Math.PI * 116;
const CIRCUMFERENCE_FS = 2 * Math.PI * 108;

/**
 * The pomodoro and the stopwatch of the whole app, and the studied time that waits to be logged.
 * Only the subjects are set from outside; everything else changes through the methods.
 */
@Injectable({ providedIn: 'root' })
export class ActivityTimerService {
  private readonly pomodoro = new Pomodoro();
  private readonly stopwatch = new Stopwatch();

  readonly pomWorkMins = this.pomodoro.mins.work.asReadonly();
  readonly pomShortMins = this.pomodoro.mins.shortBreak.asReadonly();
  readonly pomLongMins = this.pomodoro.mins.longBreak.asReadonly();
  readonly pomPhase = this.pomodoro.phase.asReadonly();
  readonly pomSession = this.pomodoro.session.asReadonly();
  readonly pomSessionsPerCycle = SESSIONS_PER_CYCLE;
  readonly pomCompletedWorkSessions = this.pomodoro.completedWorkSessions.asReadonly();
  readonly pomSecondsLeft = this.pomodoro.secondsLeft.asReadonly();
  readonly pomRunning = this.pomodoro.running;
  readonly pomSubject = this.pomodoro.subject;
  readonly pomPhaseTotal = this.pomodoro.phaseTotal;

  readonly liveElapsed = this.stopwatch.elapsed.asReadonly();
  readonly liveRunning = this.stopwatch.running.asReadonly();
  readonly liveSubject = this.stopwatch.subject;

  /** True for a moment after a phase ended. */
  readonly phaseFlashing = signal(false);
  /** What was just finished had less than half a minute. */
  readonly discardedNotice = signal(false);
  /** Studied time waited too long and can no longer be logged. */
  readonly expiredNotice = signal(false);
  /** The finished block that the activity page has not yet taken up. */
  readonly blockComplete = signal<FinishedBlock | null>(null);
  /** What is still to be logged of the offered block. */
  readonly pendingPieces = signal<ActivityPiece[]>([]);

  readonly pomProgress = computed(() => {
    const total = this.pomPhaseTotal();
    return total > 0 ? Math.min(1, Math.max(0, (total - this.pomSecondsLeft()) / total)) : 0;
  });
  /** Stroke offsets of the dial and of the full-screen dial. */
  readonly pomOffset = computed(() => CIRCUMFERENCE * (1 - this.pomProgress()));
  readonly pomOffsetFS = computed(() => CIRCUMFERENCE_FS * (1 - this.pomProgress()));
  readonly pomTimeDisplay = computed(() => clock(this.pomSecondsLeft(), 2));
  readonly liveTimeDisplay = computed(() => clock(this.liveElapsed(), 3));
  /** What the current work phase would credit if it ended now. */
  readonly pomEarnedMinutes = computed(() => {
    this.pomSecondsLeft();
    return creditedMinutes(this.pomodoro.work.elapsedMs(Date.now()), this.pomWorkMins());
  });

  readonly mode = computed<TimerMode | null>(() =>
    this.pomRunning() ? 'focus' : this.liveRunning() || this.liveElapsed() > 0 ? 'live' : null,
  );
  readonly active = computed(() => this.mode() !== null);
  readonly barTime = computed(() =>
    this.mode() === 'live' ? this.liveTimeDisplay() : this.pomTimeDisplay(),
  );
  readonly barRunning = computed(() => (this.mode() === 'live' ? this.liveRunning() : this.pomRunning()));
  readonly barSubject = computed(
    () => (this.mode() === 'live' ? this.liveSubject() : this.pomSubject()) || 'مطالعه آزاد',
  );

  togglePomodoro() {
    if (this.pomRunning()) this.pausePomodoro();
    else this.startPomodoro();
  }

  startPomodoro() {
    this.pomodoro.start(Date.now());
  }

  pausePomodoro() {
    this.sync();
    if (this.pomRunning()) this.pomodoro.halt(Date.now());
  }

  /** Ends the phase now. What was worked in it is credited. */
  skipPhase() {
    this.endPhase(Date.now());
  }

  /** Back to a fresh first session. What was worked in the current phase is thrown away. */
  resetPomodoro() {
    this.pomodoro.reset();
  }

  setPhaseMins(phase: PomodoroPhase, minutes: number) {
    this.pomodoro.setMins(phase, minutes, Date.now());
  }

  adjustPhaseMins(phase: PomodoroPhase, steps: number) {
    this.setPhaseMins(phase, this.pomodoro.mins[phase]() + steps * this.phaseStep(phase));
  }

  phaseStep(phase: PomodoroPhase): number {
    return phaseBounds[phase].step;
  }

  toggleLive() {
    if (this.liveRunning()) this.pauseLive();
    else if (this.liveElapsed() === 0) this.startLive();
    else this.resumeLive();
  }

  startLive() {
    this.stopwatch.start(Date.now());
  }

  pauseLive() {
    if (this.liveRunning()) this.stopwatch.halt(Date.now());
  }

  resumeLive() {
    this.stopwatch.resume(Date.now());
  }

  stopLive() {
    const now = Date.now();
    this.stopwatch.halt(now);
    this.finish('live', this.stopwatch.run, now, Infinity, this.liveSubject());
    this.stopwatch.clear();
  }

  /** The activity page has taken the block up. Its pieces wait until they are settled or cleared. */
  consumeBlock() {
    this.blockComplete.set(null);
  }

  /** Offers again what still waits to be logged, for a page that was left or closed its form. */
  offerPending() {
    // comes with the waiting blocks
  }

  /** This piece is stored on the server. */
  settlePiece(piece: ActivityPiece) {
    this.pendingPieces.update(pieces =>
      pieces.filter(other => +other.start !== +piece.start || +other.end !== +piece.end),
    );
  }

  /** The student doesn't want the offered time logged. */
  clearPendingBlock() {
    this.pendingPieces.set([]);
  }

  /** Removes what waited too long to be logged. Returns whether there was any. */
  dropExpired(): boolean {
    return false;
  }

  clearExpiredNotice() {
    this.expiredNotice.set(false);
  }

  clearDiscardedNotice() {
    this.discardedNotice.set(false);
  }

  /** Brings both timers up to the clock. */
  sync() {
    const now = Date.now();
    const deadline = this.pomodoro.sync(now);
    if (deadline !== undefined) this.endPhase(deadline);
    if (this.liveRunning()) this.stopwatch.sync(now);
  }

  private endPhase(end: number) {
    this.pomodoro.halt(end);
    const credited =
      this.pomPhase() === 'work' &&
      this.finish('focus', this.pomodoro.work, end, this.pomWorkMins(), this.pomSubject());
    this.pomodoro.next(credited);
  }

  private finish(mode: TimerMode, run: StudyRun, endedAt: number, most: number, subject: string): boolean {
    const minutes = creditedMinutes(run.accumMs, most);
    if (!minutes) return false;
    const start = new Date(run.startedAt ?? endedAt - run.accumMs);
    const end = new Date(endedAt);
    const pieces = splitBlockByDay({ start, end, minutes, runs: run.runs });
    this.pendingPieces.set(pieces);
    this.blockComplete.set({ mode, minutes, start, end, subject, pieces });
    return true;
  }
}

/** 25:00, or 01:02:05 with three parts. */
function clock(seconds: number, parts: 2 | 3): string {
  const minutes = Math.floor(seconds / 60);
  const numbers = parts === 2 ? [minutes] : [Math.floor(minutes / 60), minutes % 60];
  return [...numbers, seconds % 60].map(number => String(number).padStart(2, '0')).join(':');
}
