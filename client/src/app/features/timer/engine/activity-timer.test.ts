/*
 * Drives the timer's rules without Angular: phases, credited minutes, blocks of finished study
 * waiting to be logged, and what survives a restart, a second tab or a change of student. A
 * TestDevice stands for one device whose storage its tabs share, and counts their rings. Fake time
 * starts at a fixed noon, and the helpers move it and then sync the tab under test, so a long
 * stretch is met as one late look. Tests about other tabs sync those by hand.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ActivityTimer } from './activity-timer';
import { TestDevice } from './testing/test-device';
import type { StoredRecord } from './timer-record';

/**
 * restart writes records under this key, so it has to be the one the timer reads; otherwise the
 * new tab would look like a fresh one.
 */
const KEY = 'ketavo.activity-timer.v1';
const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
/**
 * The offset is spelled out, so noon is the same instant whatever time zone the machine is set to.
 */
const NOON = Date.parse('2026-03-02T12:00+03:30');

let device: TestDevice;
let timer: ActivityTimer;

beforeEach(() => {
  vi.useFakeTimers({ now: NOON });
  device = new TestDevice();
  timer = device.openTab();
});
afterEach(() => void vi.useRealTimers());

/**
 * Syncs once, at the end. Tests that need the deadline to pass unnoticed move the clock themselves
 * instead.
 */
function pass(ms: number) {
  vi.advanceTimersByTime(ms);
  timer.sync();
}

/**
 * Also resumes a paused phase, and runs breaks as well as work, since it starts whatever phase is
 * up.
 */
function work(ms: number) {
  timer.startPomodoro();
  pass(ms);
}

/** Start, end and minutes of what waits, in minutes after noon. */
const waiting = () =>
  timer
    .pendingBlocks()
    .map(({ start, end, minutes }) => [(start - NOON) / MINUTE, (end - NOON) / MINUTE, minutes]);

// Phases don't start by themselves: after an end or a skip the next one stands at its full length
// until it is started.
describe('the pomodoro', () => {
  test.each([
    [0, 0, true],
    [29, 0, true],
    [30, 1, false],
    [20 * 60, 20, false],
  ])('credits %d seconds of skipped work with %d minutes', (seconds, minutes, isDiscarded) => {
    // With 0 the phase is never started, and skipping it still moves on to the break with a
    // notice. Half a minute is the border: 29 seconds give nothing, 30 give a whole minute.
    if (seconds) work(seconds * SECOND);
    timer.skipPhase();
    expect([timer.pendingMinutes(), timer.discardedNotice()]).toEqual([minutes, isDiscarded]);
    expect([timer.pomPhase(), timer.pomSession(), timer.pomRunning()]).toEqual(['shortBreak', 2, false]);
    expect(timer.pomCompletedWorkSessions()).toBe(minutes ? 1 : 0);
    // A skip is silent; the ring belongs to a phase that reaches its deadline.
    expect(device.rings).toBe(0);
    pass(4 * SECOND);
    expect(timer.discardedNotice()).toBe(false);
  });

  test('has a long break after four sessions, and starts anew', () => {
    const course: string[] = [];
    for (let phase = 0; phase < 9; phase++) {
      course.push(`${timer.pomPhase()} ${timer.pomSession()}`);
      // Twenty-five minutes outlast the breaks too, and the rest of that time passes idle. The
      // session number rises as work ends, so the break after 'work 1' already belongs to session
      // 2, while the long break stays at 4.
      work(25 * MINUTE);
    }
    expect(course).toEqual([
      'work 1',
      'shortBreak 2',
      'work 2',
      'shortBreak 3',
      'work 3',
      'shortBreak 4',
      'work 4',
      'longBreak 4',
      'work 1',
    ]);
    timer.resetPomodoro();
    expect([timer.pomPhase(), timer.pomSession(), timer.pomCompletedWorkSessions()]).toEqual(['work', 1, 0]);
  });

  test('ends at its deadline, however late somebody looks', () => {
    work(2 * HOUR);
    expect(device.rings).toBe(1);
    // The block ends at minute 25, not at 120 when the tab looked, and the break hasn't begun to
    // run.
    expect(waiting()).toEqual([[0, 25, 25]]);
    expect(timer.pomTimeDisplay()).toBe('05:00');
  });

  test('ends by itself and not by a press that comes a moment late', () => {
    timer.startPomodoro();
    // No sync here, so the press is the first to meet the passed deadline. skipPhase has to let
    // the phase end and then do nothing more; a skip on top of that would take the break away as
    // well.
    vi.advanceTimersByTime(25 * MINUTE + 100);
    timer.skipPhase();
    expect(timer.pomPhase()).toBe('shortBreak');
    expect(waiting()).toEqual([[0, 25, 25]]);
  });

  test('credits no pause', () => {
    for (let stretch = 0; stretch < 3; stretch++) {
      work(5 * MINUTE);
      timer.pausePomodoro();
      pass(10 * MINUTE);
    }
    // Three stretches of five minutes make 15 earned and 10 left, although 45 minutes have gone
    // by.
    expect([timer.pomTimeDisplay(), timer.pomEarnedMinutes(), timer.active()]).toEqual(['10:00', 15, false]);
    work(10 * MINUTE);
    // Start and end enclose the pauses, 55 minutes in all, while the minutes count the work alone.
    // The two need not agree.
    expect(waiting()).toEqual([[0, 55, 25]]);
  });

  test.each([
    ['work', 95, 90],
    ['work', 3, 5],
    ['work', 27.4, 27],
    ['shortBreak', 0, 1],
    ['longBreak', 62, 60],
  ] as const)('takes a length of %s %d as %d', (phase, minutes, expected) => {
    // Lengths are held within limits for each phase and made whole: work goes no lower than 5 and
    // no higher than 90, a short break has at least 1 minute, a long one at most 60.
    timer.setPhaseMins(phase, minutes);
    const lengths = { work: timer.pomWorkMins, shortBreak: timer.pomShortMins, longBreak: timer.pomLongMins };
    expect(lengths[phase]()).toBe(expected);
  });

  test('can be shortened while it runs, and set anew while it stands', () => {
    work(5 * MINUTE);
    // The -3 doesn't count minutes, as 22 would leave the 20 remaining ones untouched. A clock at
    // 10:00 fits three steps of five, from 25 down to 10.
    timer.adjustPhaseMins('work', -3);
    expect(timer.pomTimeDisplay()).toBe('10:00');
    timer.setPhaseMins('work', 25);
    // A running phase can't be lengthened: the clock keeps its 10:00 though the length is 25
    // again.
    expect(timer.pomTimeDisplay()).toBe('10:00');
    timer.pausePomodoro();
    timer.setPhaseMins('work', 10);
    work(10 * MINUTE);
    // Fifteen minutes were worked, 5 before the change and 10 after, but a phase credits no more
    // than its length, here 10.
    expect(waiting()).toEqual([[0, 15, 10]]);
  });

  test('forgets what was worked when it is reset, whatever the clock shows', () => {
    work(20 * MINUTE);
    timer.pausePomodoro();
    timer.setPhaseMins('work', 10);
    // The clock reads 10:00 before and after the reset, so only the earned minutes tell whether
    // the work was forgotten. They show 10 rather than 20 because of the same cap.
    expect([timer.pomTimeDisplay(), timer.pomEarnedMinutes()]).toEqual(['10:00', 10]);
    timer.resetPomodoro();
    expect([timer.pomTimeDisplay(), timer.pomEarnedMinutes()]).toEqual(['10:00', 0]);
  });
});

describe('the stopwatch', () => {
  test('counts on without a limit', () => {
    timer.toggleLive();
    pass(3 * HOUR + 5 * SECOND);
    expect([timer.liveTimeDisplay(), timer.mode()]).toEqual(['03:00:05', 'live']);
    timer.toggleLive();
    pass(HOUR);
    timer.toggleLive();
    pass(MINUTE);
    timer.stopLive();
    // 3 h 0 min 5 s and one minute more make 181 whole minutes; the hour between the two toggles
    // isn't counted.
    expect(timer.pendingBlocks()).toMatchObject([{ mode: 'live', minutes: 181 }]);
    expect([timer.liveElapsed(), timer.active()]).toEqual([0, false]);
  });

  test('tells when it was too short, unless it never ran', () => {
    // Nothing ran, so nothing was lost and there is nothing to tell.
    timer.stopLive();
    expect(timer.discardedNotice()).toBe(false);
    timer.startLive();
    pass(10 * SECOND);
    timer.stopLive();
    expect([timer.discardedNotice(), waiting()]).toEqual([true, []]);
  });

  test('shares its time with a pomodoro that runs beside it', () => {
    timer.startLive();
    pass(10 * MINUTE);
    work(25 * MINUTE);
    // With both running side by side, the bar follows the stopwatch: 10 minutes alone and 25
    // beside the pomodoro.
    expect([timer.mode(), timer.barTime(), timer.barSubject()]).toEqual(['live', '00:35:00', 'مطالعه آزاد']);
    pass(5 * MINUTE);
    timer.stopLive();
    // Blocks stand in the order in which they were finished, so the pomodoro comes first though it
    // began later.
    expect(waiting()).toEqual([
      [10, 35, 25],
      [0, 40, 40],
    ]);
    // 40 and not 65, because the pomodoro's 25 minutes lie within those of the stopwatch.
    expect(timer.pendingMinutes()).toBe(40);
  });
});

describe('finished study', () => {
  test('waits for its turn by subject, and none takes the place of another', () => {
    timer.pomSubject.set('ریاضی');
    work(25 * MINUTE);
    // Skips the break, so the next stretch is work again.
    timer.skipPhase();
    work(25 * MINUTE);
    timer.liveSubject.set('فیزیک');
    timer.startLive();
    pass(7 * MINUTE);
    timer.stopLive();
    const [first, second] = timer.pendingBlocks();
    // pendingBlocks offers one subject at a time. The seven minutes of the stopwatch are kept, but
    // appear only after both blocks of the first subject are settled.
    expect(waiting()).toEqual([
      [0, 25, 25],
      [25, 50, 25],
    ]);
    timer.settle(first!.id);
    expect(waiting()).toEqual([[25, 50, 25]]);
    timer.settle(second!.id);
    expect(timer.pendingBlocks()).toMatchObject([{ subject: 'فیزیک', minutes: 7 }]);
    timer.drop();
    // Nothing was submitted before the drop, so there is no id to report as unwanted.
    expect([waiting(), timer.unwanted()]).toEqual([[], []]);
  });

  // An id counts as unwanted once its block has been submitted and is then replaced or dropped.
  test('keeps its id until something else is told of it than was sent, or it is not wanted any more', () => {
    work(25 * MINUTE);
    const { id } = timer.pendingBlocks()[0]!;
    const [learning, exam] = [{ activityType: 'learning' }, { activityType: 'exam' }] as const;
    timer.tell(exam);
    // Sending the same details again must go out under the same id, so that a repeat is not taken
    // for more study.
    for (let times = 0; times < 2; times++) timer.submitPending(learning);
    expect([timer.pendingBlocks()[0]!.id, timer.unwanted()]).toEqual([id, []]);
    // Telling something else is not sending it: the id holds through this and through leaving the
    // page, and changes with the submit that carries the new details.
    timer.tell(exam);
    timer.show(); // the page is left
    expect([timer.pendingBlocks()[0]!.id, timer.asideBlocks()]).toEqual([id, []]);
    timer.submitPending(exam);
    expect(timer.unwanted()).toEqual([id]);
    const { id: next, told } = timer.pendingBlocks()[0]!;
    expect([next === id, told]).toEqual([false, exam]);
    timer.drop();
    // Both ids were sent, the first with 'learning' and the second with 'exam', so dropping the
    // block reports both.
    expect([timer.unwanted(), device.waiting()]).toEqual([[id, next], []]);
  });

  test('can be logged for twelve hours after its end, however long ago it began', () => {
    timer.startLive();
    pass(20 * HOUR);
    timer.stopLive();
    pass(12 * HOUR);
    // Age runs from the block's end. Exactly twelve hours are still allowed, although this block
    // began 32 hours ago; one second more is too much.
    expect(timer.dropExpired()).toBe(false);
    expect(waiting()).toEqual([[0, 20 * 60, 20 * 60]]);
    pass(SECOND);
    expect([timer.dropExpired(), timer.expiredNotice(), waiting()]).toEqual([true, true, []]);
    timer.clearExpiredNotice();
    // The first call already removed the block, so there is nothing left to expire and the notice
    // stays cleared.
    expect([timer.dropExpired(), timer.expiredNotice()]).toEqual([false, false]);
  });
});

describe('after a restart', () => {
  // Fifteen minutes done and ten to go make up a phase of 25. The 3 seconds left contradict the
  // deadline on purpose: four minutes later the clock must read 06:00, which only the deadline
  // gives.
  const running: StoredRecord = {
    savedAt: NOON,
    pomRunning: true,
    pomDeadline: NOON + 10 * MINUTE,
    secondsLeft: 3,
    workStartedAt: NOON - 15 * MINUTE,
    workSegmentStart: NOON - 15 * MINUTE,
  };
  const counting: StoredRecord = {
    savedAt: NOON,
    liveRunning: true,
    liveStartedAt: NOON - 15 * MINUTE,
    liveSegmentStart: NOON - 15 * MINUTE,
  };
  // Ended 35 minutes before noon, which is where the twelve hours for logging it begin.
  const piece = { start: NOON - HOUR, end: NOON - 35 * MINUTE, minutes: 25 };
  const pending = (...pieces: object[]) => ({
    savedAt: NOON,
    pending: { mode: 'focus', subject: '', pieces },
  });

  function restart(record: unknown, later = 0) {
    // A string is stored as it is, so 'nonsense' arrives as text that can't be parsed as JSON.
    device.kept.set(KEY, typeof record === 'string' ? record : JSON.stringify(record));
    // Sets the clock without firing timers, as if no tab had been open in between.
    vi.setSystemTime(NOON + later);
    timer = device.openTab();
    return [timer.pomTimeDisplay(), timer.pomRunning(), timer.liveTimeDisplay(), timer.liveRunning()];
  }

  // A record or timer that is refused shows what a fresh tab shows: 25:00, 00:00:00 and nothing
  // running. The 5000 stored seconds are cut to the 1500 of a 25-minute phase.
  test.each<[string, unknown, number, [string, boolean, string, boolean]]>([
    ['a running pomodoro goes on', running, 4 * MINUTE, ['06:00', true, '00:00:00', false]],
    ['a running stopwatch goes on', counting, HOUR, ['25:00', false, '01:15:00', true]],
    ['a paused phase stands', { savedAt: NOON, secondsLeft: 60 }, HOUR, ['01:00', false, '00:00:00', false]],
    [
      'seconds stay within the phase',
      { savedAt: NOON, secondsLeft: 5000 },
      0,
      ['25:00', false, '00:00:00', false],
    ],
    ['a clock set back ends the phase', running, -2 * HOUR, ['25:00', false, '00:00:00', false]],
    ['an impossible length ends it', { ...running, workAccumMs: -5 }, 0, ['25:00', false, '00:00:00', false]],
    ['an old timer ends', { ...running, ...counting }, 12 * HOUR + 1, ['25:00', false, '00:00:00', false]],
    ['nonsense changes nothing', 'nonsense', 0, ['25:00', false, '00:00:00', false]],
    ['nor does another kind of value', [running], 0, ['25:00', false, '00:00:00', false]],
  ])('%s', (_, record, later, shown) => {
    expect(restart(record, later)).toEqual(shown);
  });

  test('a phase that ended meanwhile is offered, with what waited before', () => {
    restart({ ...running, ...pending(piece) }, HOUR);
    expect(device.rings).toBe(1);
    // The older block keeps its place in front. The phase is credited up to its deadline ten
    // minutes after noon, not up to the restart an hour after it.
    expect(waiting()).toEqual([
      [-60, -35, 25],
      [-15, 10, 25],
    ]);
    expect([timer.pomPhase(), timer.pomRunning()]).toEqual(['shortBreak', false]);
  });

  test('a timer that cannot go on leaves what is known of it', () => {
    // A phase of 25 minutes can't end three hours ahead, so this deadline is refused. The fifteen
    // minutes from the stored start to savedAt are known all the same and wait as a block.
    restart({ ...running, ...counting, pomDeadline: NOON + 3 * HOUR, liveSubject: 'فیزیک' });
    expect(waiting()).toEqual([[-15, 0, 15]]);
    // What is known here ends at savedAt, more than twelve hours ago, so it is too old to be
    // offered and leaves a notice.
    restart(counting, 12 * HOUR + 1);
    expect([waiting(), timer.expiredNotice()]).toEqual([[], true]);
  });

  test('a timer that was left at its start for too long is not lost without a notice', () => {
    timer.startPomodoro();
    // Twelve hours and six minutes are too old for the record, yet less than twelve hours after
    // the phase would have ended at minute 25. Nothing was saved beyond the start, so there are no
    // minutes to credit and the notice must tell of the loss.
    vi.setSystemTime(NOON + 12 * HOUR + 6 * MINUTE);
    timer = device.openTab();
    expect([timer.pomRunning(), waiting(), timer.expiredNotice()]).toEqual([false, [], true]);
  });

  // The limit of twelve hours is on age, not on length: 721 minutes pass, while a block that ended
  // 12 h 5 min ago does not. Pieces with broken minutes, an end before their start or no fields
  // are left out without a notice.
  test.each<[string, StoredRecord, number, number[], boolean]>([
    ['as before', pending(piece), HOUR, [25], false],
    ['also a long one', pending({ ...piece, start: NOON - 11 * HOUR, minutes: 721 }), 0, [721], false],
    ['also one ahead of a clock that was set back', pending(piece), -2 * HOUR, [25], false],
    ['not after twelve hours', pending(piece), 11.5 * HOUR, [], true],
    ['not without sense', pending({ ...piece, minutes: 2.5 }, { ...piece, end: 0 }, {}), 0, [], false],
  ])('what waited is offered: %s', (_, record, later, minutes, isExpired) => {
    restart(record, later);
    expect(timer.pendingBlocks().map(block => block.minutes)).toEqual(minutes);
    expect(timer.expiredNotice()).toBe(isExpired);
  });

  test('a block of an older version, with the pieces of two days, is known by the same ids from then on', () => {
    const next = { start: NOON - 30 * MINUTE, end: NOON, minutes: 30 };
    const told = { activityType: 'learning', notes: 'فصل سوم' };
    const block = {
      mode: 'live',
      subject: 'عربی',
      pieces: [piece, next],
      told,
      isAside: true,
      isServerTime: true,
    };
    restart({ savedAt: NOON, pending: block });
    // Each piece becomes a block of its own, and both inherit that the old block lay aside.
    expect(timer.asideBlocks()).toMatchObject([
      { minutes: 25, aheadMs: 0, told },
      { minutes: 30, aheadMs: 0, told: { activityType: 'learning' } },
    ]);
    // Compares whole blocks, ids included: a second tab reading the same storage must not make up
    // new ones.
    expect(device.openTab().asideBlocks()).toEqual(timer.asideBlocks());
  });
});

describe('in several tabs', () => {
  // The idle tab may still hold the state from before the start, and writing it on leaving would
  // undo the timer of the other tab.
  test('one that did nothing writes nothing when it is left', () => {
    const idle = device.openTab();
    timer.startPomodoro();
    const written = device.kept.get(KEY);
    idle.keepSubjects();
    expect(device.kept.get(KEY)).toBe(written);
  });

  test('all show the same timer, and log its time once', () => {
    const other = device.openTab();
    timer.startPomodoro();
    // This tab hasn't synced since the start, so its pause works only if it takes in the shared
    // record first.
    other.pausePomodoro();
    pass(10 * MINUTE);
    expect([timer.pomRunning(), timer.pomTimeDisplay()]).toEqual([false, '25:00']);

    work(25 * MINUTE);
    other.sync();
    expect(other.pendingBlocks()).toEqual(timer.pendingBlocks());
    // Settling in one tab has to reach the other, or the same minutes could be logged twice.
    timer.settle(timer.pendingBlocks()[0]!.id);
    other.sync();
    expect(other.pendingBlocks()).toEqual([]);
  });

  test.each([
    [1, 2],
    [30, 1],
  ])('another one that hears of the end %d seconds late makes it %d rings', (late, rings) => {
    // The rings of both tabs add up on the device. The tab that ends the phase rings however late
    // it looks; one that finds it already ended joins in after one second, but stays silent after
    // thirty.
    const other = device.openTab();
    timer.startPomodoro();
    other.sync();
    pass(25 * MINUTE);
    vi.advanceTimersByTime(late * SECOND);
    other.sync();
    expect(device.rings).toBe(rings);
  });
});

test('a clock that is set back takes nothing from a running timer', () => {
  timer.startLive();
  work(10 * MINUTE);
  // The wall clock now reads an hour before the start, yet both timers must go on from ten minutes
  // to fifteen.
  vi.setSystemTime(NOON - HOUR);
  pass(5 * MINUTE);
  expect([timer.liveTimeDisplay(), timer.pomTimeDisplay()]).toEqual(['00:15:00', '10:00']);
});

test('each student finds their own timer and study again, and nobody else does', () => {
  timer.pomSubject.set('زیست‌شناسی');
  work(25 * MINUTE);
  timer.startLive();
  timer.setStudent('omid');
  expect([waiting(), timer.active(), timer.barSubject()]).toEqual([[], false, 'مطالعه آزاد']);
  // A new tab reads the same storage, so the blocks of the first student must be hidden there too,
  // not just in the tab that switched.
  expect(device.openTab('omid').pendingBlocks()).toEqual([]);
  pass(HOUR);
  timer.setStudent('sara');
  expect(timer.pendingBlocks()).toMatchObject([{ subject: 'زیست‌شناسی', minutes: 25 }]);
  // The stopwatch was left running and counted on through the hour in which the other student had
  // the tab.
  expect(timer.liveTimeDisplay()).toBe('01:00:00');
});

test('a tab that has not heard of the next student leaves their timer alone', () => {
  const late = device.openTab();
  late.startLive();
  timer.setStudent('omid');
  timer.startPomodoro();
  vi.advanceTimersByTime(MINUTE);
  // The late tab still acts for the first student. Its sync must neither overwrite the second
  // student's running pomodoro nor lose its own stopwatch, which has its minute when that student
  // returns.
  late.sync();
  expect(device.openTab('omid').pomTimeDisplay()).toBe('24:00');
  timer.setStudent('sara');
  expect(timer.liveTimeDisplay()).toBe('00:01:00');
});

test('a tab that missed a stop and a change of students does not start the stopwatch again', () => {
  timer.startLive();
  const late = device.openTab();
  pass(10 * MINUTE);
  timer.stopLive();
  timer.setStudent('omid');
  // This write comes from a tab that last saw the stopwatch running. Taken over as it stands, it
  // would bring the stopwatch back and count the ten minutes again.
  late.setPhaseMins('work', 30);
  timer.setStudent('sara');
  late.sync();
  pass(MINUTE);
  expect([late.liveRunning(), timer.liveRunning()]).toEqual([false, false]);
  expect(waiting()).toEqual([[0, 10, 10]]);
});

test('writes nothing once local data is being cleared', () => {
  timer.startPomodoro();
  timer.stopWriting();
  device.kept.clear();
  // The phase ends in this stretch, which would normally store a block; after stopWriting the
  // cleared storage has to stay empty.
  pass(25 * MINUTE);
  expect([...device.kept]).toEqual([]);
});

test('a tab where nobody has signed in brings nothing back of a device that was cleared', () => {
  timer.startPomodoro();
  const guest = device.openTab(null);
  pass(MINUTE);
  guest.sync();
  // Without a student the tab still follows the timer that runs on the device.
  expect(guest.pomTimeDisplay()).toBe('24:00');

  device.kept.clear();
  // Moves time without pass, so that only the guest tab looks and not the signed-in one. The phase
  // it had seen is over by now, but its record is gone, so it may neither write a block nor offer
  // one after signing in.
  vi.advanceTimersByTime(25 * MINUTE);
  guest.sync();
  expect([...device.kept]).toEqual([]);
  guest.setStudent('sara');
  expect([guest.pomRunning(), guest.pendingBlocks()]).toEqual([false, []]);
});
