import { computed, signal } from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { clockText } from '#contract/rules/digits';
import { creditedMinutes, type TimerMode } from './finished-block';
import { SESSIONS_PER_CYCLE } from './phases';
import { TimerState } from './timer-state';

/** What screens show of the timers. */
export abstract class TimerReadings {
  protected readonly state = new TimerState();
  /** Grows with whatever is not a signal itself. */
  protected readonly changes = signal(0);
  protected abstract now(): number;

  /** What begins with `pom` is of the pomodoro, and what begins with `live` of the stopwatch. */
  readonly pomWorkMins = this.state.pomodoro.mins.work.asReadonly();
  readonly pomShortMins = this.state.pomodoro.mins.shortBreak.asReadonly();
  readonly pomLongMins = this.state.pomodoro.mins.longBreak.asReadonly();
  readonly pomPhase = this.state.pomodoro.phase.asReadonly();
  readonly pomSession = this.state.pomodoro.session.asReadonly();
  readonly pomSessionsPerCycle = SESSIONS_PER_CYCLE;
  readonly pomCompletedWorkSessions = this.state.pomodoro.completedWorkSessions.asReadonly();
  readonly pomSecondsLeft = this.state.pomodoro.secondsLeft.asReadonly();
  readonly pomRunning = this.state.pomodoro.running;
  readonly pomSubject = this.state.pomodoro.subject;
  readonly pomPhaseTotal = this.state.pomodoro.phaseTotal;

  readonly liveElapsed = this.state.stopwatch.elapsed.asReadonly();
  readonly liveRunning = this.state.stopwatch.running.asReadonly();
  readonly liveSubject = this.state.stopwatch.subject;

  /** Studied time waited too long and can no longer be logged. */
  readonly expiredNotice = this.state.waiting.hasExpired.asReadonly();
  /** What the student is to tell of, or what becomes of it when it is being saved. */
  readonly pendingBlocks = this.state.waiting.pending;
  readonly pendingMinutes = this.state.waiting.pendingMinutes;
  /** What is to be saved, and is sent by itself. */
  readonly asideBlocks = this.state.waiting.aside;
  /** Ids of what the server may have though it isn't wanted any more. */
  readonly unwanted = this.state.waiting.unwanted.asReadonly();

  readonly pomProgress = computed(() => {
    const total = this.pomPhaseTotal();
    return total > 0 ? clamp((total - this.pomSecondsLeft()) / total, 0, 1) : 0;
  });
  readonly pomTimeDisplay = computed(() => clock(this.pomSecondsLeft(), 2));
  readonly liveTimeDisplay = computed(() => clock(this.liveElapsed(), 3));
  /** What the current work phase would credit if it ended now. */
  readonly pomEarnedMinutes = computed(() => {
    this.pomSecondsLeft();
    this.changes();
    return creditedMinutes(this.state.pomodoro.work.elapsedMs(this.now()), this.pomWorkMins());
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
}

/** 25:00, or 01:02:05 with three parts. */
function clock(seconds: number, parts: 2 | 3): string {
  const minutes = Math.floor(seconds / 60);
  const numbers = parts === 2 ? [minutes] : [Math.floor(minutes / 60), minutes % 60];
  return clockText(...numbers, seconds % 60);
}
