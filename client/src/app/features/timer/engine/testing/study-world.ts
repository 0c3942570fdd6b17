import { splitBlockByDay, type ActivityPiece, type TimerRun } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { ActivityTimer } from '../activity-timer';
import { TestDevice } from './test-device';

export const students = ['sara', 'omid'] as const;
export type Student = (typeof students)[number];

export interface StudyServer {
  /** Returns what is in its way: nothing also when the same piece was stored before. */
  store(student: Student, piece: ActivityPiece): Promise<TimerRun[]>;
  /** The minutes that it holds of each day of the student. */
  days(student: Student): Promise<Map<string, number>>;
}

/** What the server and the student say of one day, or of all together. */
export interface Balance {
  student: Student;
  day: string;
  logged: number;
  studied: number;
}

/** What becomes of a request to log a piece. `twice`: two tabs send it at once. */
export type Fate = 'stored' | 'reply lost' | 'never arrived' | 'twice';

const MINUTE = 60_000;
const LONGEST = 11 * 60; // what waits longer than twelve hours can no longer be logged

/** What a student really studied, in minutes known by the uptime at their end. */
class Notebook {
  readonly pomodoro = new Set<number>();
  readonly stopwatch = new Set<number>();
  readonly finished = new Set<number>();
  /** By name, as the same piece can be sent and given up repeatedly. */
  readonly byHand = new Map<string, ActivityPiece>();
  readonly dropped = new Map<string, ActivityPiece>();
  /** Names of pieces that the server has although the app doesn't know it. */
  readonly unheard = new Set<string>();
  /** When a timer ran last. */
  busyUntil = 0;
  workLeft = 0;
  isTiming = false;
  wasLeftInProgress = false;

  get isInProgress() {
    return this.pomodoro.size + this.stopwatch.size + this.workLeft > 0 || this.isTiming;
  }

  pass(minute: number) {
    if (this.isTiming || this.workLeft) this.busyUntil = minute;
    if (this.isTiming) this.stopwatch.add(minute);
    if (!this.workLeft) return;
    this.pomodoro.add(minute);
    if (--this.workLeft === 0) this.finish(this.pomodoro);
  }

  finish(run: Set<number>) {
    for (const minute of run) this.finished.add(minute);
    run.clear();
  }
}

/** Two students who share a device with some tabs, and keep book of what they study beside the app. */
export class StudyWorld {
  private readonly device = new TestDevice({ time: () => this.time, uptime: () => this.uptime });
  private readonly notebooks = { sara: new Notebook(), omid: new Notebook() };
  private readonly tabs: ActivityTimer[] = [];
  private student: Student = 'sara';
  private uptime = 0;
  private clockWasSet = false;

  constructor(
    private readonly server: StudyServer,
    private time: number,
  ) {
    this.openTab();
  }

  pass(minutes: number) {
    for (; minutes > 0 && this.uptime < LONGEST * MINUTE; minutes--) {
      this.uptime += MINUTE;
      this.time += MINUTE;
      for (const student of students) this.notebooks[student].pass(this.uptime);
    }
  }

  /** Somebody uses a tab, which by then knows who is signed in. */
  async use(tab: number, action: (timer: ActivityTimer, notebook: Notebook) => unknown) {
    const timer = this.tabs[tab % this.tabs.length]!;
    timer.setStudent(this.student);
    await action(timer, this.notebooks[this.student]);
    this.look(timer);
  }

  skip(tab: number) {
    return this.use(tab, (timer, notebook) => {
      if (timer.pomPhase() === 'work') notebook.finish(notebook.pomodoro);
      timer.skipPhase();
    });
  }

  reset(tab: number) {
    return this.use(tab, (timer, notebook) => {
      timer.resetPomodoro();
      notebook.pomodoro.clear();
    });
  }

  stop(tab: number) {
    return this.use(tab, (timer, notebook) => {
      timer.stopLive();
      notebook.finish(notebook.stopwatch);
    });
  }

  /** What a tab does without anybody looking at it. */
  tick(tab: number) {
    this.tabs[tab % this.tabs.length]!.sync();
  }

  openTab() {
    const timer = this.device.openTab(this.student);
    this.tabs.push(timer);
    this.look(timer);
  }

  restart(closedFor: number) {
    for (const tab of this.tabs.splice(0)) tab.keepSubjects();
    this.pass(closedFor);
    this.openTab();
  }

  signInOther(tab: number) {
    this.student = this.student === 'sara' ? 'omid' : 'sara';
    return this.use(tab, () => undefined);
  }

  setClockBack(minutes: number) {
    const absent = this.notebooks[this.student === 'sara' ? 'omid' : 'sara'];
    if (absent.wasLeftInProgress) return; // nobody could tell how long that one studied
    this.clockWasSet = true;
    for (const tab of this.tabs.keys()) this.tick(tab);
    this.time -= minutes * MINUTE + 7000; // never onto the very second of an earlier piece
    for (const tab of this.tabs.keys()) this.tick(minutes + tab);
  }

  drop(tab: number) {
    return this.use(tab, (timer, notebook) => {
      if (notebook.isInProgress) return; // the other timer may claim the minutes
      for (const piece of timer.pendingPieces()) this.giveUp(piece);
      timer.clearPendingBlock();
    });
  }

  /** Enters the last minutes of a pause, which no timer has measured. */
  async enterByHand(minutes: number) {
    const notebook = this.notebooks[this.student];
    if (notebook.isTiming || notebook.workLeft) return;
    const end = Math.floor(this.time / MINUTE) * MINUTE;
    const pauseStart = Math.ceil((this.time - (this.uptime - notebook.busyUntil)) / MINUTE) * MINUTE;
    const start = Math.max(pauseStart, end - minutes * MINUTE);
    if (start >= end) return;
    const entry = { start: new Date(start), end: new Date(end), minutes: (end - start) / MINUTE };
    for (const piece of splitBlockByDay(entry)) {
      const others = await this.server.store(this.student, piece);
      if (!others.length) notebook.byHand.set(nameOf(piece), piece);
    }
  }

  /** As the form after a session does it. */
  log(tab: number, fates: readonly Fate[] = []) {
    return this.use(tab, async timer => {
      timer.consumeBlock();
      if (timer.dropExpired()) throw new Error('Nothing has waited that long.');
      await this.logPending(timer, [...fates]);
    });
  }

  /** Both students end what they are at and log all that waits: what they have then, and what they studied. */
  async balance() {
    const balance: Balance[] = [];
    for (const student of students) {
      this.student = student;
      await this.use(0, timer => timer.pomPhase() === 'work' && this.skip(0));
      await this.stop(0);
      for (let subject = 0; subject < 3; subject++) await this.log(0);
      balance.push(...(await this.compare(student)));
    }
    return balance;
  }

  /** The sum must be exact. Days can't be compared once the clock was set back: they are the clock's. */
  private async compare(student: Student): Promise<Balance[]> {
    const { byHand, dropped, finished } = this.notebooks[student];
    const logged = new Map(await this.server.days(student));
    const studied = new Map<string, number>();
    const add = (to: Map<string, number>, day: string, minutes: number) =>
      to.set(day, (to.get(day) ?? 0) + minutes);
    for (const { date, minutes } of dropped.values()) add(logged, date, minutes);
    for (const { date, minutes } of byHand.values()) add(studied, date, minutes);
    for (const minute of finished) {
      add(studied, tehranDayKey(new Date(this.time - this.uptime + minute - MINUTE / 2)), 1);
    }
    const sum = (days: Map<string, number>) => [...days.values()].reduce((all, minutes) => all + minutes, 0);
    const whole = { student, day: 'all', logged: sum(logged), studied: sum(studied) };
    if (this.clockWasSet) return [whole];
    const days = [...new Set([...logged.keys(), ...studied.keys()])].map(day => ({
      student,
      day,
      logged: logged.get(day) ?? 0,
      studied: studied.get(day) ?? 0,
    }));
    return [whole, ...days];
  }

  private look(timer: ActivityTimer) {
    const notebook = this.notebooks[this.student];
    const isWorking = timer.pomRunning() && timer.pomPhase() === 'work';
    notebook.workLeft = isWorking ? Math.round(timer.pomSecondsLeft() / 60) : 0;
    notebook.isTiming = timer.liveRunning();
    notebook.wasLeftInProgress = notebook.isInProgress;
  }

  private async logPending(timer: ActivityTimer, fates: Fate[]): Promise<void> {
    const { unheard } = this.notebooks[this.student];
    for (const piece of timer.pendingPieces()) {
      const fate = fates.shift() ?? 'stored';
      if (fate === 'never arrived') return;
      const requests = Array.from({ length: fate === 'twice' ? 2 : 1 }, () =>
        this.server.store(this.student, piece),
      );
      const [others = []] = await Promise.all(requests);
      if (fate === 'reply lost') {
        if (!others.length) unheard.add(nameOf(piece));
        return;
      }
      if (others.length && timer.cutAround(piece, others)) return this.logPending(timer, fates);
      if (others.length) {
        if (!this.clockWasSet) throw new Error(`${nameOf(piece)} overlaps what is logged.`);
        this.giveUp(piece); // two things at one time, as the clock has it: the student can only drop one
      }
      timer.settlePiece(piece);
    }
  }

  private giveUp(piece: ActivityPiece) {
    const { dropped, unheard } = this.notebooks[this.student];
    if (!unheard.has(nameOf(piece))) dropped.set(nameOf(piece), piece);
  }
}

const nameOf = ({ start, end }: ActivityPiece) => `${start.toISOString()} to ${end.toISOString()}`;
