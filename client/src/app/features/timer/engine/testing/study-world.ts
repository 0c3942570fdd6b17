import type { ActivityPiece } from '#contract/rules/day-pieces';
import type { ActivityTimer } from '../activity-timer';
import { TestDevice } from './test-device';

export const students = ['sara', 'omid'] as const;
export type Student = (typeof students)[number];

export interface StudyServer {
  /** `saved` also when the same piece was stored before. */
  store(student: Student, piece: ActivityPiece): Promise<'saved' | 'overlap'>;
  /** All minutes it holds of the student. */
  total(student: Student): Promise<number>;
}

/** What becomes of a request to log a piece. `twice`: two tabs send it at once. */
export type Fate = 'stored' | 'reply lost' | 'never arrived' | 'twice';

const MINUTE = 60_000;
const LONGEST = 11 * 60; // what waits longer than twelve hours can no longer be logged

/** What a student really studied, in minutes known by number. */
class Notebook {
  readonly pomodoro = new Set<number>();
  readonly stopwatch = new Set<number>();
  readonly finished = new Set<number>();
  dropped = 0;
  workLeft = 0;
  isTiming = false;
  wasLeftInProgress = false;

  get isInProgress() {
    return this.pomodoro.size + this.stopwatch.size + this.workLeft > 0 || this.isTiming;
  }

  pass(minute: number) {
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
  /** Pieces that the server has although the app doesn't know it. */
  private readonly unheard = new Set<string>();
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

  /** As the form after a session does it. */
  log(tab: number, fates: readonly Fate[] = []) {
    return this.use(tab, async timer => {
      timer.consumeBlock();
      if (timer.dropExpired()) throw new Error('Nothing has waited that long.');
      for (const [index, piece] of timer.pendingPieces().entries()) {
        const fate = fates[index] ?? 'stored';
        if (fate === 'never arrived') return;
        await Promise.all(Array.from({ length: fate === 'twice' ? 2 : 1 }, () => this.send(piece)));
        if (fate === 'reply lost') return void this.unheard.add(nameOf(piece));
        timer.settlePiece(piece);
      }
    });
  }

  /** Both students end what they are at and log all that waits: what they have then, and what they studied. */
  async balance() {
    const balance: { student: Student; logged: number; studied: number }[] = [];
    for (const student of students) {
      this.student = student;
      await this.use(0, timer => timer.pomPhase() === 'work' && this.skip(0));
      await this.stop(0);
      for (let subject = 0; subject < 3; subject++) await this.log(0);
      const { dropped, finished } = this.notebooks[student];
      const logged = (await this.server.total(student)) + dropped;
      balance.push({ student, logged, studied: finished.size });
    }
    return balance;
  }

  private look(timer: ActivityTimer) {
    const notebook = this.notebooks[this.student];
    const isWorking = timer.pomRunning() && timer.pomPhase() === 'work';
    notebook.workLeft = isWorking ? Math.round(timer.pomSecondsLeft() / 60) : 0;
    notebook.isTiming = timer.liveRunning();
    notebook.wasLeftInProgress = notebook.isInProgress;
  }

  private async send(piece: ActivityPiece) {
    if ((await this.server.store(this.student, piece)) === 'saved') return;
    if (!this.clockWasSet) throw new Error(`${nameOf(piece)} overlaps what is logged.`);
    this.giveUp(piece); // two things at one time, as the clock has it: the student can only drop one
  }

  private giveUp(piece: ActivityPiece) {
    if (!this.unheard.has(nameOf(piece))) this.notebooks[this.student].dropped += piece.minutes;
  }
}

const nameOf = ({ start, end }: ActivityPiece) => `${start.toISOString()} to ${end.toISOString()}`;
