import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import { tehranDayKey } from '#contract/rules/tehran-day';
import type { ActivityTimer } from './activity-timer';
import { TestDevice } from './test-device';

const MINUTE = 60_000;
const LONGEST = 11 * 60; // what waits longer than twelve hours can no longer be logged
const EVENING = Date.parse('2026-03-01T20:00:13+03:30');

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** What a student really studied, in minutes known by number, and what became of it. */
class Notebook {
  readonly pomodoro = new Set<number>();
  readonly stopwatch = new Set<number>();
  readonly finished = new Set<number>();
  readonly stored: ActivityPiece[] = [];
  dropped = 0;
  workLeft = 0;
  isTiming = false;
  wasLeftInProgress = false;

  live(minute: number) {
    if (this.isTiming) this.stopwatch.add(minute);
    if (!this.workLeft) return;
    this.pomodoro.add(minute);
    if (--this.workLeft === 0) this.finish(this.pomodoro);
  }

  finish(run: Set<number>) {
    for (const minute of run) this.finished.add(minute);
    run.clear();
  }

  has(piece: ActivityPiece) {
    return this.stored.some(other => +other.start === +piece.start && +other.end === +piece.end);
  }

  get inProgress() {
    return this.pomodoro.size + this.stopwatch.size + this.workLeft > 0 || this.isTiming;
  }
}

/** A device with some tabs, two students who share it, and a server that loses replies. */
class World {
  private readonly device = new TestDevice();
  private readonly notebooks = { sara: new Notebook(), omid: new Notebook() };
  private readonly tabs: ActivityTimer[] = [];
  private student: 'sara' | 'omid' = 'sara';
  private minutes = 0;
  private clockWasSet = false;

  constructor() {
    vi.setSystemTime(EVENING);
    this.tabs.push(this.device.openTab(this.student));
  }

  private get notebook() {
    return this.notebooks[this.student];
  }

  pass(minutes: number) {
    for (; minutes > 0 && this.minutes < LONGEST; minutes--) {
      this.minutes++;
      this.notebooks.sara.live(this.minutes);
      this.notebooks.omid.live(this.minutes);
      vi.advanceTimersByTime(MINUTE);
    }
  }

  /** Somebody uses a tab, which by then knows who is signed in. */
  use(tab: number, action: (timer: ActivityTimer, notebook: Notebook) => void) {
    const timer = this.tabs[tab % this.tabs.length]!;
    timer.setStudent(this.student);
    action(timer, this.notebook);
    this.look(timer);
  }

  private look(timer: ActivityTimer) {
    const isWorking = timer.pomRunning() && timer.pomPhase() === 'work';
    this.notebook.workLeft = isWorking ? Math.round(timer.pomSecondsLeft() / 60) : 0;
    this.notebook.isTiming = timer.liveRunning();
    this.notebook.wasLeftInProgress = this.notebook.inProgress;
  }

  glance(tab: number) {
    this.tabs[tab % this.tabs.length]!.sync();
  }

  openTab() {
    this.tabs.push(this.device.openTab(this.student));
    this.look(this.tabs.at(-1)!);
  }

  restart(closedFor: number) {
    for (const tab of this.tabs.splice(0)) tab.keepSubjects();
    this.pass(closedFor);
    this.openTab();
  }

  signInOther(tab: number) {
    this.student = this.student === 'sara' ? 'omid' : 'sara';
    this.use(tab, () => undefined);
  }

  setClockBack(minutes: number, tab: number) {
    const absent = this.notebooks[this.student === 'sara' ? 'omid' : 'sara'];
    if (absent.wasLeftInProgress) return; // nobody could tell how long that one studied
    this.clockWasSet = true;
    for (const index of this.tabs.keys()) this.glance(index);
    vi.setSystemTime(Date.now() - minutes * MINUTE - 7000);
    for (const index of this.tabs.keys()) this.glance(tab + index);
  }

  drop(tab: number) {
    this.use(tab, (timer, notebook) => {
      timer.sync();
      if (notebook.inProgress) return; // the other timer may claim the minutes
      notebook.dropped += total(timer.pendingPieces().filter(piece => !notebook.has(piece)));
      timer.clearPendingBlock();
    });
  }

  /** As the form after a session does it. */
  log(tab: number, replies: ('stored' | 'lost' | 'refused')[]) {
    this.use(tab, timer => {
      timer.consumeBlock();
      expect(timer.dropExpired()).toBe(false);
      for (const [index, piece] of timer.pendingPieces().entries()) {
        const reply = replies[index] ?? 'stored';
        if (reply !== 'refused') this.store(piece);
        if (reply !== 'stored') return;
        timer.settlePiece(piece);
      }
    });
  }

  private store(piece: ActivityPiece) {
    const { stored } = this.notebook;
    expect([tehranDayKey(piece.start), tehranDayKey(piece.end)]).toEqual([piece.date, piece.date]);
    expect(piece.minutes).toBeLessThanOrEqual((+piece.end - +piece.start) / MINUTE + 2);
    if (this.notebook.has(piece)) return;
    if (!this.clockWasSet) {
      expect(stored.filter(other => other.start < piece.end && piece.start < other.end)).toEqual([]);
    }
    stored.push(piece);
  }

  /** Both students end what they are at and log all that waits. */
  balance() {
    return (['sara', 'omid'] as const).map(student => {
      this.student = student;
      this.use(0, (timer, notebook) => {
        if (timer.pomPhase() === 'work') timer.skipPhase();
        timer.stopLive();
        notebook.finish(notebook.pomodoro);
        notebook.finish(notebook.stopwatch);
      });
      for (let round = 0; round < 50; round++) this.log(0, []);
      const { stored, dropped, finished } = this.notebook;
      return { student, logged: total(stored) + dropped, studied: finished.size };
    });
  }
}

const total = (pieces: readonly ActivityPiece[]) => pieces.reduce((all, piece) => all + piece.minutes, 0);

type Step = (world: World) => void;
const tab = fc.nat(2);
const inTab = (name: string, step: (world: World, tab: number) => void) =>
  tab.map(number =>
    Object.assign((world: World) => step(world, number), { toString: () => `${name} ${number}` }),
  );
const span = (name: string, most: number, step: (world: World, minutes: number) => void) =>
  fc
    .integer({ min: 1, max: most })
    .map(minutes =>
      Object.assign((world: World) => step(world, minutes), { toString: () => `${name} ${minutes}` }),
    );

const steps: fc.Arbitrary<Step>[] = [
  span('pass', 40, (world, minutes) => world.pass(minutes)),
  span('pass', 180, (world, minutes) => world.pass(minutes)),
  inTab('pomodoro', (world, tab) => world.use(tab, timer => timer.togglePomodoro())),
  inTab('stopwatch', (world, tab) => world.use(tab, timer => timer.toggleLive())),
  inTab('skip', (world, tab) =>
    world.use(tab, (timer, notebook) => {
      timer.sync();
      if (timer.pomPhase() === 'work') notebook.finish(notebook.pomodoro);
      timer.skipPhase();
    }),
  ),
  inTab('stop', (world, tab) =>
    world.use(tab, (timer, notebook) => {
      timer.stopLive();
      notebook.finish(notebook.stopwatch);
    }),
  ),
  inTab('reset', (world, tab) =>
    world.use(tab, (timer, notebook) => {
      timer.resetPomodoro();
      notebook.pomodoro.clear();
    }),
  ),
  inTab('subject', (world, tab) =>
    world.use(tab, timer => {
      timer.pomSubject.update(subject => (subject ? '' : 'فیزیک'));
      timer.keepSubjects();
    }),
  ),
  inTab('glance', (world, tab) => world.glance(tab)),
  inTab('drop', (world, tab) => world.drop(tab)),
  inTab('sign in other', (world, tab) => world.signInOther(tab)),
  fc
    .tuple(tab, fc.array(fc.constantFrom('stored', 'lost', 'refused'), { maxLength: 3 }))
    .map(([tab, replies]) =>
      Object.assign((world: World) => world.log(tab, replies), {
        toString: () => `log ${tab} ${replies.join()}`,
      }),
    ),
  fc.constant(Object.assign((world: World) => world.openTab(), { toString: () => 'open tab' })),
  span('restart', 90, (world, minutes) => world.restart(minutes)),
  span('clock back', 200, (world, minutes) => world.setClockBack(minutes, minutes)),
];

test('whatever happens, every studied minute is logged once, on its day', () => {
  fc.assert(
    fc.property(fc.array(fc.oneof(...steps), { minLength: 3, maxLength: 40 }), sequence => {
      const world = new World();
      for (const step of sequence) step(world);
      for (const { student, logged, studied } of world.balance()) {
        expect([student, logged]).toEqual([student, studied]);
      }
    }),
    { numRuns: 500 },
  );
});
