/*
 * Checks how typed Persian and Latin text is made ready for a search, when it is long enough to be
 * worth one, and where a match is marked.
 */
import { expect, it } from 'vitest';
import { cleanSearchQuery, highlightMatch, isMeaningfulQuery } from './search-text';

// In the last row 39 letters, a space and one more letter make 41; the cut at 40 leaves a space at
// the end, which has to go too.
it.each([
  [null, ''],
  ['  @@سارا   احمدی ', 'سارا احمدی'],
  ['@ sara', 'sara'],
  ['علي كريمي ٤۵', 'علی کریمی 45'],
  ['مُحَمَّد کـــتاب', 'محمد کتاب'],
  [`${'ا'.repeat(39)} ب`, 'ا'.repeat(39)],
])('“%s” is searched for as “%s”', (typed, query) => expect(cleanSearchQuery(typed)).toBe(query));

it.each([
  ['ا', false],
  ['@@', false],
  ['۱ ', false],
  ['𐎠', false], // one letter that takes two places
  ['سا', true],
  ['۱۲', true],
])('“%s” is worth a search: %s', (query, worth) => expect(isMeaningfulQuery(query)).toBe(worth));

it('finds a match however it was typed, and shows the text as it is', () => {
  const match = highlightMatch('اتاق كنكور ۱۴۰۵', 'کنکور');
  expect(match.map(({ text, hit }) => (hit ? `[${text}]` : text)).join('|')).toBe('اتاق |[كنكور]| ۱۴۰۵');
  expect(highlightMatch('Sara', 'SA')).toEqual([
    { text: 'Sa', hit: true },
    { text: 'ra', hit: false },
  ]);
  for (const query of ['', 'ب']) {
    expect(highlightMatch('Sara', query)).toEqual([{ text: 'Sara', hit: false }]);
  }
  // The dotted capital becomes two code units in lower case, so the lengths differ and no hit is
  // marked.
  expect(highlightMatch('İzmir', 'mir')).toEqual([{ text: 'İzmir', hit: false }]);
});
