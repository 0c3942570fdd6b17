import { concatMap, from, lastValueFrom, takeWhile } from 'rxjs';
import { splitBlockByDay, type ActivityPiece } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { LogOutcome } from '#app/features/study/activity-logger';
import { StudySender } from '../../saving/study-sender';
import type { ActivityTimer } from '../activity-timer';
import { TestDevice } from './test-device';

export const students = ['sara', 'omid'] as const;
export type Student = (typeof students)[number];

export interface StudyServer {
  /** Returns how many of the minutes it has now, as before if the same piece was stored already. */
  store(student: Student, piece: ActivityPiece, isTimer: boolean, now: number): Promise<number | 'refused'>;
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
export type Delivery = 'stored' | 'reply lost' | 'never arrived' | 'twice';

const MINUTE = 60_000;
const LONGEST = 11 * 60 * MINUTE; // what waits longer than twelve hours can no longer be logged
const told = { activityType: 'learning' } as const;

/** What a student really studied, in minutes known by the uptime at their end. */
class ActualStudy {
  readonly pomodoro = new Set<number>();
  readonly stopwatch = new Set<number>();
  readonly finished = new Set<number>();
  /** Logged by hand or on another device, perhaps while a timer ran here. */
  readonly elsewhere = new Set<number>();
  readonly sentElsewhere = new Map<string, number>();
  /** By name, as the same piece can be sent and given up repeatedly. */
  readonly dropped = new Map<string, number>();
  /** What the server left out of each piece, as it had other study at that time. */
  readonly leftOut = new Map<string, number>();
  /** Names of pieces that the server has although the app doesn't know it. */
  readonly unheard = new Set<string>();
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
export class StudySimulation {
  private readonly device = new TestDevice({ time: () => this.time, uptime: () => this.uptime });
  private readonly notebooks = { sara: new ActualStudy(), omid: new ActualStudy() };
  private readonly tabs: ActivityTimer[] = [];
  private student: Student = 'sara';
  private uptime = 0;
  private clockWasSet = false;
  /** By how much the device's clock is ahead of the server's. */
  private ahead = 0;
  /** What the device's clock adds to the age of what waits by being put forward. */
  private leapt = 0;
  private isOffline = false;

  constructor(
    private readonly server: StudyServer,
    private time: number,
  ) {
    this.openTab();
  }

  pass(minutes: number) {
    for (; minutes > 0 && this.uptime + this.leapt < LONGEST; minutes--) {
      this.uptime += MINUTE;
      this.time += MINUTE;
      for (const student of students) this.notebooks[student].pass(this.uptime);
    }
  }

  /** Somebody uses a tab, which by then knows who is signed in. */
  async use(tab: number, action: (timer: ActivityTimer, notebook: ActualStudy) => unknown) {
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
    if (this.ahead <= 0) this.changeClock(-minutes * MINUTE - 7000); // never onto the very second of an earlier piece
  }

  /** Puts the clock ahead, or right if it is wrong. */
  misplaceClock(minutes: number) {
    const isRunning = students.some(student => this.notebooks[student].isInProgress);
    const change = this.ahead ? -this.ahead : minutes * MINUTE;
    if (change > 0 && isRunning) return; // it would look as if so much time had passed
    if (this.uptime + this.leapt + change < LONGEST) this.changeClock(change);
  }

  loseOrFindLine() {
    this.isOffline = !this.isOffline;
  }

  drop(tab: number) {
    return this.use(tab, (timer, notebook) => {
      if (notebook.isInProgress || notebook.elsewhere.size) return; // something else may claim the minutes
      for (const piece of timer.pendingPieces()) {
        if (!notebook.unheard.has(nameOf(piece))) notebook.dropped.set(nameOf(piece), piece.minutes);
      }
      timer.clearPendingBlock();
    });
  }

  /** Logs the last minutes by hand or from another device, whatever runs here. */
  async logElsewhere(minutes: number, isTimer: boolean) {
    const notebook = this.notebooks[this.student];
    if (notebook.dropped.size || minutes * MINUTE > this.uptime) return;
    const now = this.time - this.ahead;
    const [start, end] = [now - minutes * MINUTE, now - 1].map(time => new Date(time)); // no other piece has this end
    const [piece] = splitBlockByDay({ start: start!, end: end!, minutes });
    if (+piece!.end - +piece!.start < minutes * MINUTE - 1) return; // at midnight it would be rounded, too
    const stored = await this.server.store(this.student, piece!, isTimer, now);
    if (!isTimer && !stored) return;
    for (let i = 0; i < minutes; i++) notebook.elsewhere.add(this.uptime - i * MINUTE);
    const name = `${isTimer ? 'elsewhere' : 'by hand'} ${nameOf(piece!)}`;
    notebook.sentElsewhere.set(name, minutes);
    notebook.leftOut.set(name, minutes - Number(stored));
  }

  /** As the form after a session does it. What can't be saved is perhaps put aside. */
  log(tab: number, deliveries: readonly Delivery[] = [], goesOn = false) {
    return this.use(tab, async timer => {
      timer.consumeBlock();
      if (timer.dropExpired()) throw new Error('Nothing has waited that long.');
      const sender = this.senderOf(timer, [...deliveries]);
      while (timer.pendingPieces().length) {
        const outcome = await lastValueFrom(sender.sendPending(() => told));
        if (outcome.kind === 'failed' && goesOn) sender.putAside(told);
        if (outcome.kind !== 'overlap') return;
        timer.settlePiece(outcome.piece);
      }
    });
  }

  /** What happens by itself to what was put aside. */
  logAside(tab: number, deliveries: readonly Delivery[] = []) {
    return this.use(tab, async timer => {
      const sender = this.senderOf(timer, [...deliveries]);
      while (timer.asideBlocks().length) {
        const outcome = await lastValueFrom(sender.sendAside());
        if (outcome.kind === 'failed') return;
        if (outcome.kind === 'overlap') timer.settlePiece(outcome.piece);
      }
    });
  }

  /** Both students end what they are at and log all that waits: what they have then, and what they studied. */
  async balance() {
    const balance: Balance[] = [];
    this.isOffline = false;
    for (const student of students) {
      this.student = student;
      await this.use(0, timer => timer.pomPhase() === 'work' && this.skip(0));
      await this.stop(0);
      for (let subject = 0; subject < 3; subject++) await this.log(0);
      await this.logAside(0);
      balance.push(...(await this.compare(student)));
    }
    return balance;
  }

  /** The sums must be exact. Days can't be compared once the clock was set: they are the clock's. */
  private async compare(student: Student): Promise<Balance[]> {
    const { elsewhere, sentElsewhere, dropped, finished, leftOut } = this.notebooks[student];
    const stored = await this.server.days(student);
    const whole = {
      student,
      day: 'all, and what was left out',
      logged: sum(stored) + sum(dropped) + sum(leftOut),
      studied: finished.size + sum(sentElsewhere),
    };
    if (this.clockWasSet || dropped.size) return [whole];
    const studied = new Map<string, number>();
    for (const minute of new Set([...finished, ...elsewhere])) {
      const day = tehranDayKey(new Date(this.time - this.uptime + minute - MINUTE / 2));
      studied.set(day, (studied.get(day) ?? 0) + 1);
    }
    const days = [...new Set([...stored.keys(), ...studied.keys()])].map(day => ({
      student,
      day,
      logged: stored.get(day) ?? 0,
      studied: studied.get(day) ?? 0,
    }));
    return [whole, { student, day: 'all', logged: sum(stored), studied: sum(studied) }, ...days];
  }

  private changeClock(ms: number) {
    const absent = this.notebooks[this.student === 'sara' ? 'omid' : 'sara'];
    if (absent.wasLeftInProgress) return; // nobody could tell how long that one studied
    this.clockWasSet = true;
    for (const tab of this.tabs.keys()) this.tick(tab);
    this.time += ms;
    this.ahead += ms;
    this.leapt += 2 * Math.max(0, ms); // so much has passed, and what ended before is taken for so much older
    for (const tab of this.tabs.keys()) this.tick(tab + 1);
  }

  private look(timer: ActivityTimer) {
    const notebook = this.notebooks[this.student];
    const isWorking = timer.pomRunning() && timer.pomPhase() === 'work';
    notebook.workLeft = isWorking ? Math.round(timer.pomSecondsLeft() / 60) : 0;
    notebook.isTiming = timer.liveRunning();
    notebook.wasLeftInProgress = notebook.isInProgress;
  }

  private senderOf(timer: ActivityTimer, deliveries: Delivery[]) {
    const logAll = (pieces: readonly ActivityPiece[]) =>
      from(pieces).pipe(
        concatMap(piece => this.send(piece, deliveries.shift() ?? 'stored')),
        takeWhile(({ kind }) => kind === 'saved', true),
      );
    return new StudySender(timer, { logAll }, { aheadMs: () => this.ahead });
  }

  private async send(piece: ActivityPiece, delivery: Delivery): Promise<LogOutcome> {
    const { unheard, leftOut } = this.notebooks[this.student];
    const lost: LogOutcome = { kind: 'failed', piece, error: 'no answer', isRefused: false };
    if (this.isOffline || delivery === 'never arrived') return lost;
    const requests = Array.from({ length: delivery === 'twice' ? 2 : 1 }, () =>
      this.server.store(this.student, piece, true, this.time - this.ahead),
    );
    const [minutes = 0] = await Promise.all(requests);
    if (minutes === 'refused') throw new Error(`${nameOf(piece)} is still to come.`);
    leftOut.set(nameOf(piece), piece.minutes - minutes);
    if (!minutes) return { kind: 'overlap', piece, others: [] };
    if (delivery !== 'reply lost') return { kind: 'saved', piece, already: false, minutes };
    unheard.add(nameOf(piece));
    return lost;
  }
}

const sum = (minutes: Map<string, number>) => [...minutes.values()].reduce((all, some) => all + some, 0);
const nameOf = ({ start, end }: ActivityPiece) => `${start.toISOString()} to ${end.toISOString()}`;
