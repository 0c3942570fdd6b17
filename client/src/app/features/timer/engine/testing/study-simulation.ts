import { defer, lastValueFrom, tap } from 'rxjs';
import type { TimerRun } from '#contract/rules/day-pieces';
import { lengthOf, runsWithin } from '#contract/rules/timer-runs';
import type { ActivityRequest, StoredActivity } from '#contract/study';
import { randomId } from '#app/core/api/new-id';
import { buildActivityRecord } from '#app/features/study/activity-record';
import { type Sent, StudySender } from '../../saving/study-sender';
import type { ActivityTimer } from '../activity-timer';
import { creditedMinutes, type TimerMode } from '../finished-block';
import { TestDevice } from './test-device';

export const students = ['sara', 'omid'] as const;
export type Student = (typeof students)[number];

export interface StudyServer {
  /** Returns how many of the minutes it has now, as before if it has the id already. */
  add(student: Student, activity: ActivityRequest, id: string, now: number): Promise<number | 'refused'>;
  remove(student: Student, id: string): Promise<void>;
  /** All that it has of the student. */
  minutes(student: Student): Promise<number>;
}

/** What becomes of a request. `twice`: two tabs send it at once. */
export type Delivery = 'stored' | 'reply lost' | 'never arrived' | 'twice';

const SECOND = 1000;
/** What waits longer than twelve hours without a word can no longer be logged. */
const LONGEST = 11 * 3_600_000;
const EVERYTHING = { start: -Infinity, end: Infinity };
const LOST = new Error('no answer');
const REFUSED = new Error('refused');

/** A timer as the student saw it run, in the server's time. */
class SeenTimer {
  runs: TimerRun[] = [];
  private since?: number;
  private deadline = Infinity;

  get isInProgress() {
    return this.since !== undefined || this.runs.length > 0;
  }

  see(isRunning: boolean, now: number, deadline = Infinity) {
    this.deadline = deadline;
    if (isRunning) this.since ??= now;
    else this.pause(now);
  }

  pause(now: number) {
    if (this.since !== undefined && this.since < now) this.runs.push({ start: this.since, end: now });
    delete this.since;
  }

  hasEnded = (now: number) => this.since !== undefined && this.deadline <= now;

  finish(now: number): TimerRun[] {
    this.pause(Math.min(now, this.deadline));
    return this.runs.splice(0);
  }
}

/** What one student knows of one device, apart from the app. */
class Notebook {
  readonly focus = new SeenTimer();
  readonly live = new SeenTimer();
  /** Finished, but not seen as a block yet. */
  readonly finished: { mode: TimerMode; runs: TimerRun[] }[] = [];
  /** By the ids of their blocks. */
  readonly studied = new Map<string, TimerRun[]>();

  get isInProgress() {
    return this.focus.isInProgress || this.live.isInProgress || this.finished.length > 0;
  }

  finish(mode: TimerMode, now: number) {
    const runs = this[mode].finish(now);
    if (creditedMinutes(lengthOf(runs))) this.finished.push({ mode, runs });
  }
}

class SimulatedDevice {
  /** By how much its clock is ahead of the server's. */
  ahead = 0;
  isOffline = false;
  student: Student = 'sara';
  readonly notebooks = { sara: new Notebook(), omid: new Notebook() };
  readonly tabs: ActivityTimer[] = [];
  readonly device: TestDevice;

  constructor(now: () => number) {
    this.device = new TestDevice({ time: () => now() + this.ahead, uptime: now });
  }

  get absent() {
    return this.student === 'sara' ? 'omid' : 'sara';
  }
}

/** Two students who share two devices with some tabs, and keep book of what they study beside the app. */
export class StudySimulation {
  private readonly devices = [0, 1].map(() => new SimulatedDevice(() => this.time));
  private readonly elsewhere: Record<Student, TimerRun[]> = { sara: [], omid: [] };
  /** How many minutes the app has told them that it saved, by the ids. */
  private readonly told = { sara: new Map<string, number>(), omid: new Map<string, number>() };
  /** Half a minute may count as one, and other study may take part of it. */
  private readonly roundings = { sara: 0, omid: 0 };
  private passed = 0;

  constructor(
    private readonly server: StudyServer,
    private time: number,
  ) {
    for (const device of this.devices.keys()) this.openTab(device);
  }

  pass(seconds: number) {
    const ms = Math.min(seconds * SECOND, LONGEST - this.passed);
    if (ms <= 0) return;
    this.passed += ms;
    this.time += ms;
    for (const notebook of this.devices.flatMap(({ notebooks }) => Object.values(notebooks))) {
      if (notebook.focus.hasEnded(this.time)) notebook.finish('focus', this.time);
    }
  }

  /** Somebody uses a tab, which by then knows who is signed in. */
  async use(tab: number, action: (timer: ActivityTimer, notebook: Notebook, on: SimulatedDevice) => unknown) {
    const on = this.devices[tab % 2]!;
    const timer = on.tabs[tab % on.tabs.length]!;
    timer.setStudent(on.student);
    const notebook = on.notebooks[on.student];
    this.look(on, timer);
    await action(timer, notebook, on);
    this.look(on, timer);
  }

  skip(tab: number) {
    return this.use(tab, (timer, notebook) => {
      if (timer.pomPhase() === 'work') notebook.finish('focus', this.time);
      timer.skipPhase();
    });
  }

  reset(tab: number) {
    return this.use(tab, (timer, notebook) => {
      timer.resetPomodoro();
      notebook.focus.finish(this.time);
    });
  }

  stop(tab: number) {
    return this.use(tab, (timer, notebook) => {
      notebook.finish('live', this.time);
      timer.stopLive();
    });
  }

  openTab(device: number) {
    const on = this.devices[device % 2]!;
    on.tabs.push(on.device.openTab(on.student));
    this.look(on, on.tabs.at(-1)!);
  }

  restart(device: number, closedFor: number) {
    const on = this.devices[device % 2]!;
    for (const tab of on.tabs.splice(0)) tab.keepSubjects();
    this.pass(closedFor);
    this.openTab(device);
  }

  signInOther(tab: number) {
    const on = this.devices[tab % 2]!;
    on.student = on.absent;
    return this.use(tab, () => undefined);
  }

  /** Sets the clock of a device, unless nobody could tell then how long a timer has run or when it did. */
  setClock(device: number, seconds: number) {
    const on = this.devices[device % 2]!;
    const change = seconds * SECOND - on.ahead;
    const [own, others] = [on.notebooks[on.student], on.notebooks[on.absent]];
    const isUndated = [on.device.waiting(), on.device.waiting(on.absent)].map(blocks =>
      blocks.some(({ aheadMs }) => aheadMs === undefined),
    );
    if (Math.abs(change) < 15 * SECOND) return; // the clock keeps itself right, and nobody notices
    if (others.isInProgress || isUndated[1]) return;
    if (change > 0 && (own.isInProgress || isUndated[0])) return;
    if (this.passed + 2 * Math.abs(change) > LONGEST) return;
    this.passed += 2 * Math.abs(change); // what ended before is taken for so much older
    for (const tab of on.tabs) tab.sync();
    on.ahead += change;
    const known = on.device.aheadMs;
    on.device.aheadMs = change > 0 || known === undefined ? undefined : known + change;
    for (const tab of on.tabs) tab.sync();
  }

  /** Nothing is heard of the server before the line is found. */
  beginOffline(device: number) {
    const on = this.devices[device % 2]!;
    if (this.passed) return;
    on.isOffline = true;
    on.device.aheadMs = undefined;
  }

  loseOrFindLine(device: number) {
    const on = this.devices[device % 2]!;
    on.isOffline = !on.isOffline;
  }

  tell(tab: number, notes: string) {
    return this.use(tab, timer => timer.tell({ activityType: 'learning', ...(notes && { notes }) }));
  }

  drop(tab: number) {
    return this.use(tab, (timer, { studied }, { student }) => {
      const pending = timer.pendingBlocks();
      // The server may have it instead of what another timer has measured at the same time.
      if (pending.some(({ isTried }) => isTried) && this.hasStudiedTwice(student)) return;
      for (const { id } of pending) studied.delete(id);
      timer.drop();
    });
  }

  /** As the form after a session does it, which is left open or not. */
  save(tab: number, deliveries: readonly Delivery[] = [], isLeft = true) {
    return this.use(tab, async (timer, { studied }, on) => {
      if (timer.dropExpired()) throw new Error('Nothing has waited that long.');
      const before = timer.pendingBlocks();
      if (!before.length) return;
      timer.submitPending(before[0]!.told ?? { activityType: 'learning' });
      for (const [i, { id }] of timer.pendingBlocks().entries()) {
        const runs = studied.get(before[i]!.id)!;
        studied.delete(before[i]!.id);
        studied.set(id, runs);
      }
      const failure = await this.send(on, timer, deliveries, sender => sender.sendPending());
      // What by hand was entered for the same time counts already.
      if (failure === REFUSED) timer.drop(timer.pendingBlocks().slice(0, 1));
      if (isLeft) timer.show();
    });
  }

  /** What happens by itself to what is to be saved. */
  sendAside(tab: number, deliveries: readonly Delivery[] = []) {
    return this.use(tab, (timer, _, on) => this.send(on, timer, deliveries, sender => sender.sendAside()));
  }

  /** Enters the last minutes by hand, whatever runs here. */
  async enterByHand(student: Student, minutes: number) {
    const [start, end] = [this.time - minutes * 60 * SECOND, this.time].map(time => new Date(time));
    const record = buildActivityRecord({ start: start!, end: end!, minutes }, { activityType: 'learning' });
    const id = randomId();
    const stored = await this.server.add(student, record, id, this.time);
    if (stored === 'refused') return;
    this.elsewhere[student].push({ start: +start!, end: +end! });
    this.told[student].set(id, stored);
  }

  /** All end what they are at and save all that waits. Throws unless every minute is there once. */
  async check() {
    for (const [device, on] of this.devices.entries()) {
      on.isOffline = false;
      for (const student of students) {
        on.student = student;
        await this.use(device, timer => timer.pomPhase() === 'work' && this.skip(device));
        await this.stop(device);
        for (let subject = 0; subject < 4; subject++) await this.save(device);
        await this.sendAside(device);
        const left = on.device.waiting().length + on.notebooks[student].finished.length;
        if (left) throw new Error(`${left} blocks of ${student} were not saved.`);
      }
    }
    for (const student of students) {
      const stored = await this.server.minutes(student);
      const told = [...this.told[student].values()].reduce((sum, minutes) => sum + minutes, 0);
      if (told !== stored) {
        throw new Error(`${student} was told of ${told} minutes, but ${stored} are stored.`);
      }
      const once = lengthOf(runsWithin(this.runsOf(student), EVERYTHING)) / 60_000;
      if (Math.abs(once - stored) > this.roundings[student] + this.elsewhere[student].length) {
        throw new Error(`${student} studied ${once} minutes, but ${stored} are stored.`);
      }
    }
  }

  private runsOf(student: Student): TimerRun[] {
    const studied = this.devices.flatMap(({ notebooks }) => [...notebooks[student].studied.values()].flat());
    return [...studied, ...this.elsewhere[student]];
  }

  private hasStudiedTwice(student: Student) {
    if (this.devices.some(({ notebooks }) => notebooks[student].isInProgress)) return true;
    const runs = this.runsOf(student);
    return lengthOf(runsWithin(runs, EVERYTHING)) < lengthOf(runs);
  }

  private look({ device, notebooks, student }: SimulatedDevice, timer: ActivityTimer) {
    const notebook = notebooks[student];
    const isWorking = timer.pomRunning() && timer.pomPhase() === 'work';
    notebook.focus.see(isWorking, this.time, this.time + timer.pomSecondsLeft() * SECOND);
    notebook.live.see(timer.liveRunning(), this.time);
    for (const { id, mode, minutes } of device.waiting()) {
      if (notebook.studied.has(id)) continue;
      const at = notebook.finished.findIndex(each => each.mode === mode);
      const [seen] = at < 0 ? [] : notebook.finished.splice(at, 1);
      const ran = creditedMinutes(lengthOf(seen?.runs ?? []));
      if (ran !== minutes) throw new Error(`A timer ran for ${ran} minutes and says ${minutes}.`);
      notebook.studied.set(id, seen!.runs);
      this.roundings[student]++;
    }
  }

  /** Returns why it has ended before its time. */
  private send(
    on: SimulatedDevice,
    timer: ActivityTimer,
    deliveries: readonly Delivery[],
    how: (sender: StudySender) => ReturnType<StudySender['sendAside']>,
  ): Promise<unknown> {
    const { student } = on;
    const left = [...deliveries];
    const deliver = async <T>(request: () => Promise<T>): Promise<T> => {
      const delivery = left.shift() ?? 'stored';
      if (on.isOffline || delivery === 'never arrived') throw LOST;
      on.device.aheadMs = Math.abs(on.ahead) < 30 * SECOND ? 0 : on.ahead;
      const [answer] = await Promise.all(delivery === 'twice' ? [request(), request()] : [request()]);
      if (delivery === 'reply lost') throw LOST;
      return answer;
    };
    const sender = new StudySender(timer, {
      add: (activity, id) =>
        defer(() =>
          deliver(async (): Promise<StoredActivity> => {
            const minutes = await this.server.add(student, activity, id, this.time);
            if (minutes === 'refused') throw REFUSED;
            return { id, durationMinutes: minutes };
          }),
        ),
      remove: id => defer(() => deliver(() => this.server.remove(student, id))),
      isRefusal: failure => failure === REFUSED,
    });
    const remember = tap(({ block, minutes, refusal }: Sent) => {
      if (refusal) timer.drop([block]);
      else this.told[student].set(block.id, minutes);
    });
    // The app asks for the server's time first.
    return deliver(async () => undefined)
      .then(() => lastValueFrom(how(sender).pipe(remember), { defaultValue: undefined }))
      .then(
        () => undefined,
        (failure: unknown) => {
          if (failure !== LOST && failure !== REFUSED) throw failure;
          return failure;
        },
      );
  }
}
