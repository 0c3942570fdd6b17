import type { HttpRequest } from '@angular/common/http';
import type { TimerRun } from '#contract/rules/day-pieces';
import { lengthOf, runsWithin, type TimedPart } from '#contract/rules/timer-runs';
import type { ActivityRequest } from '#contract/study';
import { isRefusal } from '#app/core/api/error-message';
import { randomId } from '#app/core/api/new-id';
import { buildActivityRecord } from '#app/features/study/activity-record';
import type { FinishedStudy } from '../../saving/finished-study';
import type { ActivityTimer } from '../activity-timer';
import { creditedMinutes, type TimerMode } from '../finished-block';
import { openTab, type Reply, type Tab } from './simulated-tab';
import { SimulatedTime } from './simulated-time';
import { TestDevice } from './test-device';

export const students = ['sara', 'omid'] as const;
export type Student = (typeof students)[number];

export interface StudyServer {
  /** Returns how many of the minutes it has now, as before if it has the id already. */
  add(student: Student, activity: ActivityRequest, id: string, now: number): Promise<number | 'refused'>;
  remove(student: Student, id: string): Promise<void>;
  /** All that it has of the student. */
  study(student: Student): Promise<TimedPart[]>;
}

/**
 * What becomes of a request. `failed`: the server is in trouble. `slept`: the device sleeps while the answer is on its
 * way. `twice`: two tabs send it at once.
 */
export type Delivery = 'stored' | 'reply lost' | 'never arrived' | 'failed' | 'slept' | 'twice';

const SECOND = 1000;
/** What waits longer than twelve hours without a word can no longer be logged. */
const LONGEST = 11 * 3_600_000;
const SLEEP = 3_600_000;
const EVERYTHING = { start: -Infinity, end: Infinity };
/** By how much stored study may lie elsewhere: a clock that is half a minute wrong counts as right, and minutes are whole. */
const INEXACT = 60 * SECOND;
/** Between two tries to reach the server. */
const LONGEST_PAUSE = 80 * SECOND;
/** In a minute. Whoever sends more than that sends without a pause. */
const MOST_REQUESTS = 100;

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
  /** Since the browser was opened. */
  wasClockSet = false;
  slept = 0;
  isOffline = false;
  /** What becomes of the next requests. All others are served. */
  deliveries: Delivery[] = [];
  student: Student = 'sara';
  readonly notebooks = { sara: new Notebook(), omid: new Notebook() };
  readonly tabs: Tab[] = [];
  readonly device = new TestDevice();

  get absent() {
    return this.student === 'sara' ? 'omid' : 'sara';
  }
}

/** Two students who share two devices with some tabs, and keep book of what they study beside the app. */
export class StudySimulation {
  private readonly devices = [new SimulatedDevice(), new SimulatedDevice()];
  private readonly elsewhere: Record<Student, TimerRun[]> = { sara: [], omid: [] };
  /** How many minutes the app has told them that it saved, by the ids. */
  private readonly told = { sara: new Map<string, number>(), omid: new Map<string, number>() };
  /** Half a minute may count as one, and other study may take part of it. */
  private readonly roundings = { sara: 0, omid: 0 };
  private passed = 0;
  /** When something was sent. */
  private readonly requests: number[] = [];
  private readonly time: SimulatedTime;

  constructor(
    private readonly server: StudyServer,
    start: number,
  ) {
    this.time = new SimulatedTime(start);
  }

  async begin() {
    for (const device of this.devices.keys()) await this.openTab(device);
  }

  end() {
    for (const tab of this.devices.flatMap(({ tabs }) => tabs)) tab.close();
    this.time.release();
  }

  async pass(seconds: number) {
    const ms = Math.min(seconds * SECOND, LONGEST - this.passed);
    if (ms <= 0) return;
    this.passed += ms;
    await this.wait(ms);
  }

  private async wait(ms = 0) {
    await this.time.pass(ms);
    for (const notebook of this.devices.flatMap(({ notebooks }) => Object.values(notebooks))) {
      if (notebook.focus.hasEnded(this.time.now)) notebook.finish('focus', this.time.now);
    }
  }

  /** Somebody uses a tab. */
  async use(
    tab: number,
    action: (
      timer: ActivityTimer,
      notebook: Notebook,
      on: SimulatedDevice,
      finished: FinishedStudy,
    ) => unknown,
  ) {
    const on = this.devices[tab % 2]!;
    const { timer, finished } = on.tabs[tab % on.tabs.length]!;
    const notebook = on.notebooks[on.student];
    this.time.use(on);
    timer.setStudent(on.student);
    this.look(on, timer);
    await action(timer, notebook, on, finished);
    this.time.use(on);
    this.look(on, timer);
    await this.wait();
    // What was entered by hand for the same time counts already.
    for (let refused = finished.refused(); refused; refused = finished.refused()) {
      this.time.use(on);
      timer.drop([refused]);
      await this.wait();
    }
  }

  skip(tab: number) {
    return this.use(tab, (timer, notebook) => {
      if (timer.pomPhase() === 'work') notebook.finish('focus', this.time.now);
      timer.skipPhase();
    });
  }

  reset(tab: number) {
    return this.use(tab, (timer, notebook) => {
      timer.resetPomodoro();
      notebook.focus.finish(this.time.now);
    });
  }

  stop(tab: number) {
    return this.use(tab, (timer, notebook) => {
      notebook.finish('live', this.time.now);
      timer.stopLive();
    });
  }

  async openTab(device: number) {
    const on = this.devices[device % 2]!;
    this.time.use(on);
    const tab = await openTab(this.time, on, (request, student) =>
      this.answer(on, request, student as Student),
    );
    on.tabs.push(tab);
    await this.wait();
    this.time.use(on);
    this.look(on, tab.timer);
  }

  async restart(device: number, closedFor: number) {
    const on = this.devices[device % 2]!;
    this.time.use(on);
    for (const tab of on.tabs.splice(0)) {
      tab.timer.keepSubjects();
      tab.close();
    }
    await this.pass(closedFor);
    on.wasClockSet = false;
    await this.openTab(device);
  }

  async signInOther(tab: number) {
    await this.signIn(this.devices[tab % 2]!, this.devices[tab % 2]!.absent);
    await this.use(tab, () => undefined);
  }

  private async signIn(on: SimulatedDevice, student: Student) {
    this.time.use(on);
    on.student = student;
    for (const tab of on.tabs) tab.signIn(student);
    await this.wait();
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
    if (on.slept) return; // a device whose uptime stands still can't tell one from the other
    if (others.isInProgress || isUndated[1]) return;
    if (change > 0 && (own.isInProgress || isUndated[0])) return;
    if (this.passed + 2 * Math.abs(change) > LONGEST) return;
    this.passed += 2 * Math.abs(change); // what ended before is taken for so much older
    this.time.use(on);
    for (const { timer } of on.tabs) timer.sync();
    on.ahead += change;
    on.wasClockSet = true;
    for (const { timer } of on.tabs) timer.sync();
  }

  /** Nothing is heard of the server before the line is found. */
  async beginOffline(device: number) {
    this.devices[device % 2]!.isOffline = true;
    await this.restart(device, 0);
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
    return this.use(tab, async (timer, { studied }, on, finished) => {
      if (timer.dropExpired()) throw new Error('Nothing has waited that long.');
      const before = timer.pendingBlocks();
      if (!before.length) return;
      timer.submitPending(before[0]!.told ?? { activityType: 'learning' });
      for (const [i, { id }] of timer.pendingBlocks().entries()) {
        const runs = studied.get(before[i]!.id)!;
        studied.delete(before[i]!.id);
        studied.set(id, runs);
      }
      on.deliveries = [...deliveries];
      let failure: unknown;
      finished.save().subscribe({ error: (error: unknown) => (failure = error) });
      await this.wait();
      this.time.use(on);
      // What was entered by hand for the same time counts already.
      if (isRefusal(failure)) timer.drop(timer.pendingBlocks().slice(0, 1));
      if (isLeft) timer.show();
    });
  }

  /** What waits is sent at a press, too. */
  sendAside(tab: number, deliveries: readonly Delivery[] = []) {
    return this.use(tab, (_timer, _notebook, on, finished) => {
      on.deliveries = [...deliveries];
      finished.sendAside();
    });
  }

  /** Enters the last minutes by hand, whatever runs here. */
  async enterByHand(student: Student, minutes: number) {
    const [start, end] = [this.time.now - minutes * 60 * SECOND, this.time.now].map(time => new Date(time));
    const record = buildActivityRecord({ start: start!, end: end!, minutes }, { activityType: 'learning' });
    const id = randomId();
    const stored = await this.server.add(student, record, id, this.time.now);
    if (stored === 'refused') return;
    this.elsewhere[student].push({ start: +start!, end: +end! });
    this.told[student].set(id, stored);
  }

  /** All end what they are at and save all that waits. Throws unless every minute is there once. */
  async check() {
    for (const [device, on] of this.devices.entries()) {
      Object.assign(on, { isOffline: false, deliveries: [] });
      for (const student of students) {
        await this.signIn(on, student);
        await this.use(device, timer => timer.pomPhase() === 'work' && this.skip(device));
        await this.stop(device);
        for (let subject = 0; subject < 4; subject++) await this.save(device);
        await this.wait(LONGEST_PAUSE);
        await this.use(device, () => undefined);
        const left = on.device.waiting().length + on.notebooks[student].finished.length;
        if (left) throw new Error(`${left} blocks of ${student} were not saved.`);
      }
    }
    for (const student of students) {
      const stored = await this.server.study(student);
      const minutes = stored.reduce((sum, part) => sum + part.minutes, 0);
      const told = [...this.told[student].values()].reduce((sum, minutes) => sum + minutes, 0);
      if (told !== minutes) {
        throw new Error(`${student} was told of ${told} minutes, but ${minutes} are stored.`);
      }
      const studied = this.runsOf(student);
      const once = lengthOf(runsWithin(studied, EVERYTHING)) / 60_000;
      // Each day's part of a block is rounded, too.
      const roundings = Math.max(stored.length, this.roundings[student] + this.elsewhere[student].length);
      if (Math.abs(once - minutes) > roundings) {
        throw new Error(`${student} studied ${once} minutes, but ${minutes} are stored.`);
      }
      expectSameTimes(student, studied, stored);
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
    const { now } = this.time;
    notebook.focus.see(isWorking, now, now + timer.pomSecondsLeft() * SECOND);
    notebook.live.see(timer.liveRunning(), now);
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

  private async answer(
    on: SimulatedDevice,
    { method, url, body, headers }: HttpRequest<unknown>,
    student: Student,
  ): Promise<Reply> {
    const { now } = this.time;
    this.requests.push(now);
    if (now - this.requests.at(-MOST_REQUESTS)! < 60 * SECOND) throw new Error('It sends without a pause.');
    if (on.isOffline) return { status: 0 };
    if (method === 'GET') return { status: 200, data: {} };

    const delivery = on.deliveries.shift();
    if (delivery === 'never arrived') return { status: 0 };
    if (delivery === 'failed') return { status: 500 };
    const id = headers.get('Idempotency-Key') ?? url.split('/').at(-1)!;
    const serve = () =>
      method === 'POST'
        ? this.server.add(student, body as ActivityRequest, id, now)
        : this.server.remove(student, id);
    const [answer] = await Promise.all(delivery === 'twice' ? [serve(), serve()] : [serve()]);
    if (delivery === 'reply lost') return { status: 0 };
    // Of a clock that was set before a sleep nobody could tell by how much.
    if (delivery === 'slept' && !on.wasClockSet && this.passed + SLEEP <= LONGEST) {
      this.passed += SLEEP;
      this.time.now += SLEEP;
      on.slept += SLEEP;
    }
    if (answer === 'refused') return { status: 409 };
    if (answer !== undefined) this.told[student].set(id, answer);
    return { status: 200, data: { id, durationMinutes: answer } };
  }
}

/** Throws where study is not stored, or stored when there was none. */
function expectSameTimes(student: Student, studied: readonly TimerRun[], stored: readonly TimedPart[]) {
  const storedRuns = stored.flatMap(({ runs }) => runs);
  for (const run of studied) {
    const certain = { start: run.start + INEXACT, end: run.end - INEXACT };
    const missing = certain.end - certain.start - lengthOf(runsWithin(storedRuns, certain));
    if (missing > INEXACT) {
      throw new Error(`${student} studied ${textOf(run)}, but that is stored otherwise.`);
    }
  }
  for (const run of storedRuns) {
    if (studied.some(({ start, end }) => start - INEXACT < run.end && run.start < end + INEXACT)) continue;
    throw new Error(`For ${student} is stored ${textOf(run)}, without any study then.`);
  }
}

const textOf = ({ start, end }: TimerRun) =>
  [start, end].map(time => new Date(time).toISOString().slice(11, 19)).join(' to ');
