/*
 * Checks the tools without their components, through signals and methods, under a fake clock and
 * with an empty storage. Most tests take their tool from the `ToolMemory` of the test bed, as the
 * page would, and move time by whole seconds. After each test the module is destroyed, and no
 * timer may be left.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { filterFormulas } from '#contract/rules/formula-sheet';
import { Breathing } from './breathing/breathing';
import { Water } from './breathing/water';
import { calcDiff, Countdowns } from './countdowns/countdowns';
import { ToolMemory } from './frame/tool-memory';
import { Percent } from './percent/percent';
import { calcWhatIf, gradeOf, simulate } from './percent/test-score';
import { Pomodoro } from './pomodoro/pomodoro';
import { generateQuestion, SpeedTest } from './speed-test/speed-test';
import { chartDays } from './stats/stats';
import { Timer } from './timer/timer';
import { filterTools } from './workshop-tools';

beforeEach(() => {
  // A fixed date, as the water and the countdowns depend on the present day.
  vi.useFakeTimers({ now: new Date('2026-12-26T10:00Z') });
  localStorage.clear();
  TestBed.configureTestingModule({ providers: [ToolMemory] });
});

afterEach(() => {
  // Destroying comes first, since it is what makes the tools drop their timers; real time returns
  // last, as only fake timers can be counted.
  TestBed.resetTestingModule();
  vi.advanceTimersByTime(1); // what the storage has still to tell
  expect(vi.getTimerCount()).toBe(0); // whoever leaves the screen leaves no timer behind
  vi.useRealTimers();
});

/**
 * Within a test the same type gives the same instance again.
 */
const make = <T extends object>(type: new () => T) => TestBed.inject(ToolMemory).get(type);
const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);

it('goes through a round of work and breaks, each begun by hand', () => {
  const pomodoro = make(Pomodoro);
  const phases = Array.from({ length: 8 }, () => {
    const { mode, display } = pomodoro;
    const phase = `${mode()} ${display()}`;
    pomodoro.toggle();
    // Up to the last second, then over it, to catch a phase that ends one second early or late.
    pass(pomodoro.seconds() - 1);
    expect(display()).toBe('00:01');
    pass(1);
    expect(pomodoro.running()).toBe(false);
    return phase;
  });
  const [work, short] = ['work 25:00', 'short 05:00'];
  // The long break follows the fourth phase of work, as 4 % 4 is 0; a break does not raise the
  // session.
  expect(phases).toEqual([work, short, work, short, work, short, work, 'long 15:00']);
  expect([pomodoro.mode(), pomodoro.session()]).toEqual(['work', 4]);
});

it('keeps a tool as it was closed', () => {
  const pomodoro = make(Pomodoro);
  pomodoro.toggle();
  pass(61);
  pomodoro.close();
  pass(60);
  expect(make(Pomodoro)).toBe(pomodoro);
  // 1500 - 61 = 1439 seconds, or 23:59; the minute after closing is not counted.
  expect([pomodoro.display(), pomodoro.running()]).toEqual(['23:59', false]);
  pomodoro.skip();
  expect([pomodoro.mode(), pomodoro.session()]).toEqual(['short', 1]);
  pomodoro.toggle(); // and is left running
});

it('counts down from what was typed, in any digits', () => {
  const timer = make(Timer);
  // An empty field counts as 0, and 90 minutes may stand without being turned into hours.
  timer.hours.set('');
  timer.minutes.set('۹۰');
  timer.start();
  expect(timer.display()).toBe('01:30:00');
  // 5400 - 5399 leaves one second, which must outlast the pause of a minute.
  pass(5399);
  timer.toggle();
  pass(60);
  expect([timer.display(), timer.done()]).toEqual(['00:00:01', false]);
  timer.toggle();
  pass(1);
  expect([timer.running(), timer.done()]).toEqual([false, true]);
});

it('breathes in four phases, and begins anew after a pause', () => {
  const breathing = make(Breathing);
  breathing.open();
  expect(breathing.scale()).toBe(0.5);
  breathing.toggle();
  // Four phases of four seconds make 16; the 17th second shows the first phase again, with one
  // cycle done.
  const seen = Array.from({ length: 17 }, () => {
    const second = `${breathing.phase().label} ${breathing.count()}`;
    pass(1);
    return second;
  });
  expect(seen.filter((_, i) => i % 4 === 0)).toEqual(
    ['نفس بکش', 'نگه دار', 'بازدم', 'استراحت', 'نفس بکش'].map(label => `${label} 4`),
  );
  expect(breathing.cycles()).toBe(1);
  pass(5);
  breathing.toggle();
  breathing.toggle();
  // The pause came within a later phase, yet it starts from the first at 4. The finished cycle
  // remains.
  expect([breathing.phase().label, breathing.count(), breathing.cycles()]).toEqual(['نفس بکش', 4, 1]);
});

it('counts the glasses of a day that begins at midnight UTC', () => {
  // 22:30 UTC of the day before, hence the key with the 25th.
  vi.setSystemTime(new Date('2026-12-26T02:00+03:30'));
  const water = make(Water);
  water.setGlasses(8);
  water.addGlass();
  // Still 8 after one more glass: that is the most.
  expect(localStorage.getItem('ketavo_water_2026-12-25')).toBe('8');
  // 00:30 UTC, so a new day that starts empty, and removing a glass does not go below zero.
  vi.setSystemTime(new Date('2026-12-26T04:00+03:30'));
  water.open();
  water.removeGlass();
  expect(water.glasses()).toBe(0);
});

it('keeps the countdowns that another tab has saved', () => {
  // The second is made outside the memory, which would hand out the same instance; the two share
  // nothing but the storage.
  const [here, there] = [make(Countdowns), TestBed.runInInjectionContext(() => new Countdowns())];
  here.open();
  there.open();
  const save = (tab: Countdowns, name: string, day: number) => {
    // The spaces around the name must be gone in the list.
    tab.name.set(` ${name} `);
    tab.chooseMonth(1405, 11);
    tab.day.set(day);
    tab.saveCountdown();
  };
  const names = () => here.events().map(({ name }) => name);
  save(here, 'یک', 1);
  save(there, 'دو', 2);
  save(here, 'سه', 3);
  // The newest comes first, and what the other tab saved is among them.
  expect(names()).toEqual(['سه', 'دو', 'یک']);
  save(there, 'چهار', 4);
  here.deleteCountdown(here.events()[0]!.isoDate);
  // Only the third is gone; the fourth, saved by the other tab just before, is not overwritten.
  expect(names()).toEqual(['چهار', 'دو', 'یک']);
  // The same day again: it replaces the first countdown and moves to the front.
  save(here, 'به جای یک', 1);
  for (const day of [5, 6, 7, 8]) save(here, `روز ${day}`, day);
  // At most six are kept. The seventh, the oldest, has dropped out.
  expect(names()).toEqual(['روز 8', 'روز 7', 'روز 6', 'روز 5', 'به جای یک', 'چهار']);
});

it('offers only days that a month has, and stores them by the Gregorian calendar', () => {
  const countdowns = make(Countdowns);
  countdowns.open();
  // Month 12 of 1403 has 30 days, in a leap year, so 31 is brought down to 30; in 1404 it has 29.
  countdowns.day.set(31);
  countdowns.chooseMonth(1403, 12);
  expect([countdowns.days().length, countdowns.day()]).toEqual([30, 30]);
  countdowns.name.set('پایان سال');
  countdowns.saveCountdown();
  expect(countdowns.events()).toMatchObject([{ isoDate: '2025-03-20', diff: { past: true } }]);
  countdowns.chooseMonth(1404, 12);
  expect(countdowns.day()).toBe(29);
});

// Midnight UTC is 03:30 in Tehran. From 23:00 that is 4 hours and 30 minutes, and the very moment
// itself already counts as past.
it.each([
  ['2026-12-31T23:00+03:30', { days: 0, hours: 4, mins: 30, secs: 0, past: false }],
  ['2027-01-01T03:30+03:30', { days: 0, hours: 0, mins: 0, secs: 0, past: true }],
])('counts at %s until half past three in Tehran', (now, expected) => {
  expect(calcDiff('2027-01-01', Date.parse(now))).toEqual(expected);
});

it('ends a test of speed after a minute, and without a result when it is closed', () => {
  const test = make(SpeedTest);
  test.startSpeedTest();
  const answer = (typed: number | string) => {
    test.input.set(String(typed));
    test.checkSpeedAnswer();
  };
  answer(test.question().answer);
  // The question has changed after the first answer, so it is read anew; one more than its answer
  // is wrong.
  answer(test.question().answer + 1);
  // Neither an empty field nor a question mark counts as an attempt.
  answer('');
  answer('؟');
  expect([test.score(), test.wrong(), test.lastCorrect()]).toEqual([1, 1, false]);
  pass(59);
  expect([test.lastCorrect(), test.time(), test.done()]).toEqual([null, 1, false]);
  pass(1);
  expect([test.active(), test.done(), test.accuracy()]).toEqual([false, true, 50]);

  test.startSpeedTest();
  test.close();
  // A whole minute after closing, to show that the ticks have stopped and `done` is not set late.
  pass(60);
  expect([test.active(), test.done(), test.score()]).toEqual([false, false, 0]);
});

it('asks nothing below zero and nothing beyond its level', () => {
  for (let i = 0; i < 500; i++) {
    const { a, b, op, answer } = generateQuestion('easy');
    expect(answer).toBe(op === '+' ? a + b : op === '-' ? a - b : a * b);
    expect(answer).toBeGreaterThanOrEqual(0);
    // A difference may begin with up to 20 + 9, so its bound is above that of a sum.
    expect(Math.max(a, b)).toBeLessThanOrEqual({ '+': 20, '-': 29, '×': 9 }[op]);
  }
});

// With the penalty, 1 right and 9 wrong make 1 - 3 points, which is held at 0. The cases with null
// have more answers than questions, no total, or a word for a number.
it.each([
  [['۸۴', '56', '12'], false, '66.7 خوب'],
  [['84', '56', '12'], true, '61.9 متوسط'],
  [['84', '', ''], false, '0.0 خیلی ضعیف'],
  [['10', '1', '9'], true, '0.0 خیلی ضعیف'],
  [['10', '8', '3'], false, null],
  [['', '0', '0'], false, null],
  [['ده', '1', '0'], false, null],
] as const)('grades a test of %j, with penalty: %s', (typed, negative, expected) => {
  const percent = make(Percent);
  percent.total.set(typed[0]);
  percent.correct.set(typed[1]);
  percent.wrong.set(typed[2]);
  percent.negative.set(negative);
  const result = percent.result();
  expect(result && `${result.percent.toFixed(1)} ${result.grade.label}`).toBe(expected);
});

it('grades by the result as it is, not as it is shown', () => {
  // 84.96 would show as 85.0 with one decimal and still misses the grade that begins at 85.
  expect(gradeOf(84.96).label).toBe('خیلی خوب');
  expect(gradeOf(85).label).toBe('عالی');
});

it('lets more right answers come only out of the unanswered questions', () => {
  const counts = { total: 10, correct: 8, wrong: 1 };
  // Five more would make 13, but only 10 - 1 = 9 can be right. The penalty then leaves 9 - 1/3
  // points, or 86.67 percent.
  expect(calcWhatIf(counts, 5, false)).toBe(90);
  expect(calcWhatIf(counts, 5, true)).toBeCloseTo(86.67);
});

// Rows below zero or beyond the questions left are dropped: with 8 of 10 right, at most 2 can be
// wrong, so 1 + 3 is out.
it.each([
  [{ total: 84, correct: 50, wrong: 10 }, [0, 5, 7, 10, 13, 15, 20]],
  [{ total: 84, correct: 50, wrong: 0 }, [0, 3, 5, 10]],
  [{ total: 10, correct: 8, wrong: 1 }, [0, 1]],
])('simulates %j with so many wrong answers: %j', (counts, expected) => {
  const rows = simulate(counts);
  expect(rows.map(({ w }) => w)).toEqual(expected);
  // Exactly one row is the current one, even where no wrong answers make two offsets equal.
  expect(rows.filter(({ isCurrent }) => isCurrent)).toMatchObject([{ w: counts.wrong }]);
});

it('measures the latest days by the longest of the month', () => {
  // The first day has 200 minutes and lies outside the 14 shown, yet it sets the scale: 19 / 200 =
  // 0.095.
  const days = Array.from({ length: 20 }, (_, i) => ({ day: i + 1, totalMinutes: i ? i : 200 }));
  const chart = chartDays({ days, todayDay: 20 });
  expect(chart).toHaveLength(14);
  expect(chart.at(-1)).toEqual({ day: 20, mins: 19, share: 0.095, isToday: true });
  expect(chartDays(null)).toEqual([]);
});

// A query of spaces finds all the tools, and one without a match gives an empty list.
it.each([
  ['all', 'تایمر', [6]],
  ['all', 'فلش کارت', []],
  ['all', '  ', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14]],
  ['note', 'یادداشت', [11]],
] as const)('finds in the category %s for "%s" the tools %j', (category, query, ids) => {
  expect(filterTools(category, query).map(({ id }) => id)).toEqual(ids);
});

// None of the three names holds the first query, so more than names is searched. Case matters, as
// `F` and `f` show, and the category limits what is found.
it.each([
  ['all', 'شعاع', ['محیط دایره', 'مساحت دایره', 'حجم کره']],
  ['all', 'F', ['قانون دوم نیوتن']],
  ['all', 'f', []],
  ['phys', 'انرژی', ['انرژی جنبشی', 'انرژی پتانسیل']],
  ['math', 'نیوتن', []],
] as const)('finds in the formulas of %s for "%s" %j', (category, query, names) => {
  expect(filterFormulas(category, query).map(({ name }) => name)).toEqual(names);
});
