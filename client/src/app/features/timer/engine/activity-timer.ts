import { temporary } from '#app/core/temporary';
import type { ActivityFields } from '#app/features/study/activity-record';
import type { FinishedBlock } from './finished-block';
import { phaseBounds, type PomodoroPhase } from './phases';
import { TimerReadings } from './timer-readings';
import type { StoredRecord } from './timer-record';
import { TimerStorage, type DeviceStorage } from './timer-storage';
import { TimerState } from './timer-state';

const WRITE_EVERY_MS = 1000;
/** How late a tab may hear that another has ended a phase, and ring too: the other one may have no sound. */
const RINGS_WITHIN_MS = 2000;

export interface TimerSurroundings {
  storage: DeviceStorage;
  clock: { now(): number; setBackMs(): number };
  /** By how much the clock is ahead of the server's, if that is known. */
  aheadMs(): number | undefined;
  /** Called when a phase of the pomodoro has reached its end. */
  ring(): void;
}

/**
 * The pomodoro, the stopwatch, and the studied time that waits to be logged, for one student in all tabs.
 * Only the subjects are set from outside; everything else changes through the methods.
 */
export class ActivityTimer extends TimerReadings {
  private readonly storage: TimerStorage;
  private readonly flash = temporary(false, 600);
  private readonly discarded = temporary(false, 4000);
  private writtenSubjects = '';
  /** True for a moment after a phase ended. */
  readonly phaseFlashing = this.flash;
  /** What was just finished had less than half a minute. */
  readonly discardedNotice = this.discarded;

  constructor(
    private readonly surroundings: TimerSurroundings,
    student: string | null,
  ) {
    super();
    this.storage = new TimerStorage(surroundings.storage);
    this.load(student);
  }

  /** Who is signed in. The timer and the waiting study of whoever was before are kept for them. */
  setStudent(student: string) {
    this.sync();
    if (this.storage.claim(student)) return;
    this.keepSubjects();
    this.load(student);
  }

  togglePomodoro() {
    if (this.pomRunning()) this.pausePomodoro();
    else this.startPomodoro();
  }

  startPomodoro() {
    this.change(now => this.state.pomodoro.start(now));
  }

  pausePomodoro() {
    this.change(now => this.pomRunning() && this.state.pomodoro.halt(now));
  }

  /** Ends the phase now. What was worked in it is credited. */
  skipPhase() {
    const wasRunning = this.pomRunning();
    this.sync();
    if (wasRunning && !this.pomRunning()) return; // it has just ended by itself
    this.endPhase(this.now());
  }

  /** Back to a fresh first session. What was worked in the current phase is thrown away. */
  resetPomodoro() {
    this.change(() => this.state.pomodoro.reset());
  }

  setPhaseMins(phase: PomodoroPhase, minutes: number) {
    this.change(now => this.state.pomodoro.setMins(phase, minutes, now));
  }

  adjustPhaseMins(phase: PomodoroPhase, steps: number) {
    this.setPhaseMins(phase, this.state.pomodoro.mins[phase]() + steps * this.phaseStep(phase));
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
    this.change(now => this.state.stopwatch.start(now));
  }

  pauseLive() {
    this.change(now => this.state.stopwatch.halt(now));
  }

  resumeLive() {
    this.change(now => this.state.stopwatch.resume(now));
  }

  stopLive() {
    this.change(now => {
      const { stopwatch } = this.state;
      stopwatch.halt(now);
      if (!this.state.finish('live', now) && stopwatch.run.accumMs > 0) this.discarded.show(true);
      stopwatch.clear();
    });
  }

  /** What the student tells of what is pending, from the first letter on. */
  tell(told: ActivityFields) {
    this.change(() => this.state.waiting.tell(told));
  }

  /** What is pending is to be saved. It is sent by itself as soon as the form no longer shows it. */
  submitPending(told: ActivityFields) {
    this.change(() => this.state.waiting.submit(told));
  }

  /** The form is about these blocks, which are to be saved, or about none of them. */
  show(ids: string[] = []) {
    this.state.waiting.show(ids);
  }

  /** To be called before anything is sent: what was measured before the server was heard gets its difference. */
  keepServerTime() {
    this.change(() => undefined);
  }

  /** The server has this block. */
  settle(id: string) {
    this.change(() => this.state.waiting.settle(id));
  }

  /** The student doesn't want these blocks logged. */
  drop(blocks: readonly FinishedBlock[] = this.pendingBlocks()) {
    this.change(() => this.state.waiting.drop(blocks));
  }

  /** The server doesn't have this any more. */
  forgetUnwanted(id: string) {
    this.change(() => this.state.waiting.forgetUnwanted(id));
  }

  /** Removes what waited too long to be logged. Returns whether there was any. */
  dropExpired(): boolean {
    this.sync();
    const isExpired = this.state.waiting.dropExpired(this.now());
    if (isExpired) this.write(true);
    return isExpired;
  }

  clearExpiredNotice() {
    this.state.waiting.hasExpired.set(false);
  }

  clearDiscardedNotice() {
    this.discarded.clear();
  }

  /** Brings the timers up to the clock, and to what other tabs did. */
  sync() {
    const { pomodoro, stopwatch } = this.state;
    const setBackMs = this.surroundings.clock.setBackMs();
    const now = this.now();
    const changed = this.storage.readChange();
    const isOnOldClock = setBackMs > 0 && Number(changed?.savedAt ?? Infinity) > now;
    if (changed) {
      const lateMs = now - (pomodoro.deadline() ?? Infinity);
      this.restore(changed, isOnOldClock ? now + setBackMs : now);
      if (lateMs >= 0 && lateMs <= RINGS_WITHIN_MS && !pomodoro.running()) this.surroundings.ring();
    }
    if (isOnOldClock) {
      this.state.moveBack(setBackMs);
      this.write(true);
    }
    const deadline = pomodoro.sync(now);
    if (deadline !== undefined) {
      this.surroundings.ring();
      this.endPhase(deadline);
    }
    if (stopwatch.running()) stopwatch.sync(now);
    const isRunning = pomodoro.running() || stopwatch.running();
    if (isRunning && Math.abs(now - this.storage.savedAt) >= WRITE_EVERY_MS) this.write(false);
  }

  /** Writes the subjects if one was chosen since the last write. */
  keepSubjects() {
    if (this.subjects() === this.writtenSubjects) return;
    const [focus, live] = [this.pomSubject(), this.liveSubject()];
    this.change(() => {
      this.pomSubject.set(focus); // another tab may have brought its own
      this.liveSubject.set(live);
    });
  }

  /** For whoever clears all local data: this page writes nothing any more. */
  stopWriting() {
    this.storage.close();
  }

  protected now(): number {
    return this.surroundings.clock.now();
  }

  private endPhase(end: number) {
    const { pomodoro } = this.state;
    this.apply(() => {
      pomodoro.halt(end);
      const isWork = pomodoro.phase() === 'work';
      const isCredited = isWork && this.state.finish('focus', end) > 0;
      if (isWork && !isCredited) this.discarded.show(true);
      pomodoro.next(isCredited);
      this.flash.show(true);
    });
  }

  private change(action: (now: number) => void) {
    this.sync();
    this.apply(() => action(this.now()));
  }

  private apply(action: () => void) {
    action();
    this.write(true);
  }

  /** Takes up the record of this student, or starts afresh. */
  private load(student: string | null) {
    const record = this.storage.open(student);
    this.state.waiting.hasExpired.set(false);
    const now = this.now();
    this.restore({ ...new TimerState().snapshot(now), ...record }, now);
    if (record && student && record.owner !== student) this.write(true);
    this.sync();
  }

  private restore(record: StoredRecord, now: number) {
    const isOutdated = this.state.restore(record, now);
    this.writtenSubjects = this.subjects();
    this.changes.update(count => count + 1);
    if (isOutdated) this.write(true);
  }

  private write(isChange: boolean) {
    this.writtenSubjects = this.subjects();
    const aheadMs = this.surroundings.aheadMs();
    if (aheadMs !== undefined) this.state.waiting.setAhead(aheadMs);
    this.storage.write(this.state.snapshot(this.now()), isChange);
    if (isChange) this.changes.update(count => count + 1);
  }

  private subjects(): string {
    return JSON.stringify([this.pomSubject(), this.liveSubject()]);
  }
}
