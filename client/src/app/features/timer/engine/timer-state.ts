/*
 * Gathers both timers and the study that waits to be logged, and turns them into one flat record
 * and back. A timer that ends leaves through one path: its run is credited with minutes and joins
 * the waiting blocks. Restoring takes the settings first, then the waiting blocks and the runs,
 * and decides for each timer whether it goes on or is finished as of when it was last seen. The
 * present time comes in as an argument; no clock is read here.
 */
import { clamp } from '#contract/rules/clamp';
import { randomId } from '#app/core/api/new-id';
import { creditedMinutes, type TimerMode } from './finished-block';
import { isPhase } from './phases';
import { Pomodoro } from './pomodoro';
import { Stopwatch } from './stopwatch';
import { StudyRun } from './study-run';
import {
  isNumber,
  readRuns,
  readWaiting,
  storedBlock,
  type StoredRecord,
  type TimerSnapshot,
} from './timer-record';
import { KEPT_MS, WaitingBlocks } from './waiting-blocks';

/**
 * A stored instant may lie this far ahead of now, the full minute included, before the clock
 * counts as set back.
 */
const CLOCK_SKEW_MS = 60_000;
/**
 * A stored run that claims more than this is given up as a whole, not cut down to it.
 */
const LONGEST_RUN_MS = 48 * 3_600_000;
/**
 * A running phase whose deadline lies further ahead than this is not resumed.
 */
const FURTHEST_DEADLINE_MS = 2 * 3_600_000;

/** All that is kept on the device: both timers, and the study that waits to be logged. */
export class TimerState {
  readonly pomodoro = new Pomodoro();
  readonly stopwatch = new Stopwatch();
  readonly waiting = new WaitingBlocks();

  /** Turns what a timer ran until now into a waiting block. Returns its minutes. */
  finish(mode: TimerMode, end: number): number {
    const { pomodoro, stopwatch } = this;
    const [run, subject, most] =
      mode === 'focus'
        ? [pomodoro.work, pomodoro.subject(), pomodoro.mins.work()]
        : [stopwatch.run, stopwatch.subject(), Infinity];
    // Counts accumMs alone, so restore closes a run before it comes here. The stopwatch has no set
    // length and passes Infinity as its limit.
    const minutes = creditedMinutes(run.accumMs, most);
    const times = { start: run.beganAt(end), end, runs: run.runs };
    if (minutes) this.waiting.add({ id: randomId(), mode, subject, minutes, ...times });
    return minutes;
  }

  /** The clock was set back: both timers go on from where they were, and what waits ended as long ago as before. */
  moveBack(ms: number) {
    const { pomodoro, stopwatch } = this;
    this.waiting.moveBack(ms);
    // With 10 minutes left at 10:15 the deadline is 10:25. Set back an hour, it is 9:25 at 9:15,
    // so 10 minutes are still left. A paused phase has no deadline to move.
    pomodoro.deadline.update(deadline => (deadline === undefined ? deadline : deadline - ms));
    pomodoro.work.moveBack(ms);
    stopwatch.run.moveBack(ms);
  }

  snapshot(savedAt: number): Omit<TimerSnapshot, 'revision' | 'owner'> {
    const { pomodoro, stopwatch } = this;
    const { work } = pomodoro;
    const { run } = stopwatch;
    // The first block goes to pending and the others to morePending, in the order in which
    // readWaiting joins them again. With nothing waiting they are null and an empty list.
    const [pending = null, ...morePending] = this.waiting.all().map(storedBlock);
    return {
      savedAt,
      workMins: pomodoro.mins.work(),
      shortMins: pomodoro.mins.shortBreak(),
      longMins: pomodoro.mins.longBreak(),
      phase: pomodoro.phase(),
      session: pomodoro.session(),
      secondsLeft: pomodoro.secondsLeft(),
      pomRunning: pomodoro.running(),
      pomSubject: pomodoro.subject(),
      completed: pomodoro.completedWorkSessions(),
      pomDeadline: pomodoro.deadline() ?? null,
      workStartedAt: work.startedAt ?? null,
      workAccumMs: work.accumMs,
      workSegmentStart: work.segmentStart ?? null,
      workRuns: work.runs,
      liveRunning: stopwatch.running(),
      liveSubject: stopwatch.subject(),
      liveStartedAt: run.startedAt ?? null,
      liveAccumMs: run.accumMs,
      liveSegmentStart: run.segmentStart ?? null,
      liveRuns: run.runs,
      pending,
      morePending,
      unwanted: this.waiting.unwanted(),
    };
  }

  /**
   * Takes up a stored record, of which anything may be missing or wrong. A timer that cannot go on is finished
   * with what it had run when it was last seen. Returns whether the record no longer says what is true.
   */
  restore(stored: StoredRecord, now: number): boolean {
    const { pomodoro, stopwatch, waiting } = this;
    const seenAt = Number(stored.savedAt);
    // Has to come first: finishing reads the work minutes and subjects, and resuming limits the
    // seconds left by the length of the phase.
    this.restoreSettings(stored);
    const { blocks, unwanted, isOld } = readWaiting(stored);
    waiting.all.set(blocks);
    waiting.unwanted.set(unwanted);
    const work = readRun(stored, 'work');
    const run = readRun(stored, 'live');
    // An implausible run is replaced by an empty one, so that the closing and finishing below
    // still have something to work on.
    pomodoro.work = work ?? new StudyRun();
    stopwatch.run = run ?? new StudyRun();

    const isTooOld = now - seenAt > KEPT_MS;
    // Has to be read before the runs are closed below, as these are the same objects.
    const wasStudying = [work, run].some(each => each?.segmentStart !== undefined);
    const isRecent = !isTooOld && seenAt - now <= CLOCK_SKEW_MS;
    // Resuming changes the pomodoro, so it is tried last, once the record is recent and the run
    // believable.
    const pomodoroGoesOn = isRecent && work !== null && this.resumePomodoro(stored, seenAt, now);
    if (!pomodoroGoesOn) {
      const deadline = isNumber(stored.pomDeadline) ? stored.pomDeadline : seenAt;
      // Work ends with its phase: with a deadline of 10:25 and a last sight at 10:40, the run
      // closes at 10:25.
      pomodoro.work.close(Math.min(seenAt, deadline));
      this.finish('focus', seenAt);
      pomodoro.dropRun();
    }
    const stopwatchGoesOn = isRecent && run !== null && isBehind(run, now);
    if (!stopwatchGoesOn) {
      stopwatch.run.close(seenAt);
      this.finish('live', seenAt);
      stopwatch.clear();
    }
    if (stored.liveRunning !== true) stopwatch.run.close(seenAt);
    // The open segment decides, so a record that says running but has no segment start comes back
    // paused.
    stopwatch.running.set(stopwatch.run.segmentStart !== undefined);
    stopwatch.sync(now);

    // Both timers are finished by now, so their blocks move along. Last seen at 13:00 and restored
    // at 10:00, a block that ended at 12:50 now ends at 9:50. This must precede the check for
    // expiry, which compares ends with now.
    if (seenAt - now > CLOCK_SKEW_MS) waiting.moveBack(seenAt - now); // the clock was set back since
    const isExpired = waiting.dropExpired(now);
    if (isTooOld && wasStudying) waiting.hasExpired.set(true); // even if it was last seen at its very start
    return isOld || isExpired || !pomodoroGoesOn || !stopwatchGoesOn;
  }

  private restoreSettings(stored: StoredRecord) {
    const { mins, session, completedWorkSessions, phase, subject } = this.pomodoro;
    const numbers = [
      [mins.work, stored.workMins],
      [mins.shortBreak, stored.shortMins],
      [mins.longBreak, stored.longMins],
      [session, stored.session],
      [completedWorkSessions, stored.completed],
    ] as const;
    for (const [setting, value] of numbers) if (isNumber(value)) setting.set(value);
    if (isPhase(stored.phase)) phase.set(stored.phase);
    if (typeof stored.pomSubject === 'string') subject.set(stored.pomSubject);
    if (typeof stored.liveSubject === 'string') this.stopwatch.subject.set(stored.liveSubject);
  }

  private resumePomodoro(stored: StoredRecord, seenAt: number, now: number): boolean {
    const { pomodoro } = this;
    const { pomDeadline: deadline, secondsLeft } = stored;
    const isRunning = stored.pomRunning === true;
    // A deadline that has already passed is accepted, so a phase that ran out while the page was
    // closed can be taken up. A paused phase needs none.
    const isSound = !isRunning || (isNumber(deadline) && deadline - now <= FURTHEST_DEADLINE_MS);
    if (!isSound || !isBehind(pomodoro.work, now)) return false;
    const whole = pomodoro.phaseTotal();
    // In a phase of 1500 seconds a stored 1600 becomes 1500, and a missing value gives the whole
    // phase.
    pomodoro.secondsLeft.set(isNumber(secondsLeft) ? clamp(secondsLeft, 0, whole) : whole);
    pomodoro.deadline.set(isRunning ? Number(deadline) : undefined);
    if (!isRunning) pomodoro.work.close(seenAt);
    return true;
  }
}

/** Otherwise the clock was set back since. */
const isBehind = ({ startedAt, segmentStart }: StudyRun, now: number) =>
  Math.max(startedAt ?? 0, segmentStart ?? 0) <= now + CLOCK_SKEW_MS;

/** Null where the stored one can't be true. */
function readRun(stored: StoredRecord, of: 'work' | 'live'): StudyRun | null {
  // A missing or null total counts as 0, while one of another type makes the run unbelievable.
  const accumMs = stored[`${of}AccumMs`] ?? 0;
  if (!isNumber(accumMs) || accumMs < 0 || accumMs > LONGEST_RUN_MS) return null;
  const run = new StudyRun();
  const startedAt = stored[`${of}StartedAt`];
  const segmentStart = stored[`${of}SegmentStart`];
  run.accumMs = accumMs;
  if (isNumber(startedAt)) run.startedAt = startedAt;
  if (isNumber(segmentStart)) run.segmentStart = segmentStart;
  run.runs = readRuns(stored[`${of}Runs`]);
  return run;
}
