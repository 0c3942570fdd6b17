/*
 * Checks the plain functions behind the profile page: accent colours, the heatmap's year, sums of
 * the last days, roadmap order, relative day names and share links. The heatmap tests share a
 * fixed today and small builders for entries and days, so their results don't depend on when they
 * run.
 */
import { expect, it } from 'vitest';
import type { HeatmapEntry } from '#contract/analytics';
import type { TimelineItem } from '#contract/profile';
import { relativeCalendarDayText } from '#app/shared/persian/dates';
import { inkForAccent, normaliseAccent } from './accent';
import { figuresOf, studyMonths, systemShare } from './heatmap/heatmap-year';
import { byYear, newestFirst } from './roadmap/roadmap-order';
import { shareTargets } from './share/share-targets';
import { lastDaysMinutes } from './stats/last-days-minutes';

// Each row holds the chosen colour, the accent and its ink. #CBCBCB stays while #CCCCCC is
// darkened, which pins the limit between them. The expected values fit 35 per cent of black mixed
// into too light colours (255 × 0.65 ≈ 166, A6) and 30 per cent of white into too dark ones. A
// short form or null gives the default.
it.each([
  ['#2563eb', '#2563EB', '#FFFFFF'],
  ['#ffffff', '#A6A6A6', '#0F172A'],
  ['#000000', '#4D4D4D', '#FFFFFF'],
  ['#CCCCCC', '#858585', '#0F172A'],
  ['#CBCBCB', '#CBCBCB', '#0F172A'],
  ['#262626', '#676767', '#FFFFFF'],
  ['#FFEB3B', '#A69926', '#0F172A'],
  ['#14B8A6', '#14B8A6', '#0F172A'],
  ['#abc', '#2563EB', '#FFFFFF'],
  [null, '#2563EB', '#FFFFFF'],
])('makes of the chosen colour %s the accent %s with %s on it', (chosen, accent, ink) => {
  expect(normaliseAccent(chosen)).toBe(accent);
  expect(inkForAccent(accent)).toBe(ink);
});

/**
 * Months count from 0 in `Date`, so 2 is March.
 */
const today = new Date(2025, 2, 25, 12); // 5 Farvardin 1404
const entry = (date: string, minutes: number, rest: Partial<HeatmapEntry> = {}) => ({
  date,
  minutes,
  ...rest,
});
/**
 * One flat list, so for 1404 index 0 is 2025-03-21.
 */
const daysOf = (year: number, entries: HeatmapEntry[]) =>
  studyMonths(year, entries, today).flatMap(({ days }) => days);

it('lays out a year with its leap day, each month from its weekday on', () => {
  expect([1403, 1404].map(year => daysOf(year, []).length)).toEqual([366, 365]);
  // The gap skips the second month. 1 Farvardin 1404 is a Friday, the last day of a week that
  // starts on Saturday, hence a lead-in of 6.
  const [farvardin, , khordad] = studyMonths(1404, [], today);
  expect([farvardin!.leadIn, khordad!.label]).toEqual([6, 'خرداد']);
  expect(farvardin!.days.filter(day => !day.isFuture)).toHaveLength(5);
});

// The scale never ends below 120: 20 / 120 × 4 = 0.67 is rounded up to level 1. With a best day of
// 200 it is 151 / 200 × 4 = 3.02, so level 4.
it.each([
  [20, 20, 1],
  [60, 60, 2],
  [100, 200, 2],
  [151, 200, 4],
  [0, 200, 0],
])('shades %i minutes in a year whose best day has %i as level %i', (minutes, best, level) => {
  const days = daysOf(1404, [entry('2025-03-21', minutes), entry('2025-03-22', best)]);
  expect(days[0]!.level).toBe(level);
});

// The first two entries share a day although one has a time: 40 + 10 = 50 minutes, 40 of them by
// timer, so 80 per cent. A day with no split counts as timed.
it('adds up what belongs to one day, and tells timed from written study', () => {
  const [both, unknown, written] = daysOf(1404, [
    entry('2025-03-21', 40, { systemMinutes: 40 }),
    entry('2025-03-21T10:00:00', 10, { manualMinutes: 10 }),
    entry('2025-03-22', 30),
    entry('2025-03-23', 30, { manualMinutes: 30 }),
  ]);
  expect([both!.minutes, ...[both, unknown, written].map(day => systemShare(day!))]).toEqual([
    50, 80, 100, 0,
  ]);
});

it('counts streaks up to today, and ends the current one while today has no study', () => {
  const studied = (...days: number[]) =>
    figuresOf(
      daysOf(
        1404,
        days.map(day => entry(`2025-03-${day}`, 30)),
      ),
    );
  expect(studied(21, 22, 23, 24)).toMatchObject({ longestStreak: 4, currentStreak: 0, activeDays: 4 });
  expect(studied(21, 24, 25)).toMatchObject({ longestStreak: 2, currentStreak: 2 });
  // Equal days: the earlier one stays the busiest.
  expect(studied(22, 24).busiest?.key).toBe('2025-03-22');
  // 2025-03-20 is the last day of 1403, so the streak lasts to the end of that year. All of 1405
  // is still to come, which leaves 0.
  expect(figuresOf(daysOf(1403, [entry('2025-03-20', 9)]))).toMatchObject({ currentStreak: 1 });
  expect(figuresOf(daysOf(1405, [])).currentStreak).toBe(0);
});

it('sums the last days, also across the turn of a month', () => {
  const entries = [
    entry('2025-02-28', 5),
    entry('2025-03-01', 7),
    entry('2025-03-01', 3),
    entry('2025-03-02', -4),
  ];
  // The four days are 27 and 28 February and 1 and 2 March; a negative sum counts as 0.
  expect(lastDaysMinutes(entries, new Date(2025, 2, 2), 4)).toEqual([0, 5, 10, 0]);
});

it('orders the roadmap by day and parts it by year', () => {
  const item = (id: string, occurredOn: string) => ({ id, occurredOn }) as TimelineItem;
  const items = [
    item('a', '2025-03-20'),
    item('b', '2025-03-21'),
    item('c', '2025-03-21'),
    item('d', '2024-01-01'),
  ];
  const groups = byYear(newestFirst(items)).map(({ year, items }) => [
    year,
    items.map(({ id }) => id).join(''),
  ]);
  expect(groups).toEqual([
    [1404, 'bc'],
    [1403, 'a'],
    [1402, 'd'],
  ]);
});

it.each([
  [0, 'امروز'],
  [1, 'فردا'],
  [-1, 'دیروز'],
  [-20, '۲۰ روز پیش'],
  [-400, '۱ سال پیش'],
  [45, '۱ ماه دیگر'],
])('names a day that is %i days away %s, at any hour', (days, text) => {
  // Half an hour before midnight, so counting hours instead of calendar days would get tomorrow
  // and yesterday wrong.
  const late = new Date(2025, 2, 25, 23, 30);
  expect(relativeCalendarDayText(new Date(2025, 2, 25 + days), late)).toBe(text);
});

it('makes links that pass a profile on, whatever its name holds', () => {
  const href = (id: string, text: string, onIos = false) =>
    shareTargets({ title: '', text, url: 'a/b c' }, onIos).find(target => target.id === id)!.href;
  expect(href('telegram', 'سلام')).toMatch(/\?url=a%2Fb%20c&text=%D8%B3%D9%84%D8%A7%D9%85$/);
  expect(href('sms', 'سلام')).toBe('sms:?body=%D8%B3%D9%84%D8%A7%D9%85%0Aa%2Fb%20c');
  expect(href('sms', 'سلام', true)).toMatch(/^sms:&body=/);
  expect(href('email', 'x')).toBe('mailto:?subject=&body=x%0Aa%2Fb%20c');
  // Half of a surrogate pair makes `encodeURIComponent` throw, so it has to be gone before the
  // text is encoded.
  expect(href('x', 'half \uD83D')).toContain('text=half%20&');
});
