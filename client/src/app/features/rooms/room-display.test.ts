/*
 * Checks the display helpers for rooms, mostly with tables of inputs at the edges where the result
 * changes. The clock stands still at `now`, since the labels for times and days depend on it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accentKeepPercent, dayLabel, relativeAgo, roomAccent, roomVisibilityBadge } from './room-display';
import { roomIconForTitle, stripRoomEmoji } from './room-emoji';

/**
 * Months count from 0, so this is noon on 25 March, local time.
 */
const now = new Date(2026, 2, 25, 12);
beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

const ago = (minutes: number) => new Date(now.getTime() - minutes * 60_000).toISOString();

// Only an emoji at the start chooses the icon and is stripped with the spaces after it. One at the
// end leaves the title untouched and gives the default book.
it.each([
  ['📚  ریاضی', 'books', 'ریاضی'],
  ['✏️ طراحی', 'pencil', 'طراحی'],
  ['\u270F طراحی', 'book', '\u270F طراحی'], // without its variation selector
  ['ریاضی 📚 ', 'book', 'ریاضی 📚 '],
  ['', 'book', ''],
])('finds the icon of "%s"', (title, icon, stripped) => {
  expect([roomIconForTitle(title), stripRoomEmoji(title)]).toEqual([icon, stripped]);
});

it('takes the host’s colour only if it is one, and else always the same of the theme', () => {
  const accent = (accentColor: string | null, id = 'a') => roomAccent({ id, accentColor });
  expect(accent(' #12aB9f ')).toBe('#12aB9f');
  // The first letter's code is 97, and 97 % 6 + 1 is 2.
  expect([accent('#12aB9'), accent('red'), accent(null)]).toEqual(Array(3).fill('var(--color-room-2)'));
  // Long enough for the hash to exceed 32 bits, which must not lead to a number outside 1 to 6.
  expect(accent(null, 'a room with a long id that wraps around')).toMatch(/^var\(--color-room-[1-6]\)$/);
});

// A visibility that is given outweighs the flag, in whatever case it is written. The flag decides
// only when the text is empty.
it.each([
  ['PRIVATE', true, 'private'],
  ['', false, 'private'],
  ['', true, 'public'],
  ['Unlisted', false, 'unlisted'],
  ['other', false, 'public'],
])('reads the visibility "%s" of a room that is public: %s', (visibility, isPublic, tone) => {
  expect(roomVisibilityBadge(visibility, isPublic).tone).toBe(tone);
});

// The negative row is a time five minutes ahead, which counts as just now.
it.each([
  [-5, 'همین حالا'],
  [59, '۵۹ دقیقه پیش'],
  [60, '۱ ساعت پیش'],
  [1440, '۱ روز پیش'],
  [30 * 1440, null],
])('tells what was %d minutes ago', (minutes, text) => expect(relativeAgo(ago(minutes))).toBe(text));

it('names days, with the year only if it is another one', () => {
  const label = (year: number, month: number, day: number) =>
    dayLabel(new Date(year, month, day).toISOString(), now);
  expect(label(2026, 2, 25)).toBe('امروز');
  expect(label(2026, 2, 24)).toBe('دیروز');
  expect(label(2026, 2, 22)).toBe('۲ فروردین');
  // Five days earlier and in the same Gregorian year, but before the Persian new year, so the year
  // is named.
  expect(label(2026, 2, 20)).toBe('۲۹ اسفند ۱۴۰۴');
  expect(dayLabel('never')).toBe('');
});

it('keeps of a light accent only as much as white text can stand on', () => {
  expect(accentKeepPercent('#101828', true)).toBe(100);
  expect(accentKeepPercent('#FFFF00', false)).toBeLessThan(50);
  // A CSS variable can't be measured, so it gets the fixed share for light mode.
  expect(accentKeepPercent('var(--color-room-1)', false)).toBe(100);
});
