import { expect, it } from 'vitest';
import { cleanSearchQuery, highlightMatch, isMeaningfulQuery } from './search-text';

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

it.each([
  ['اتاق كنكور ۱۴۰۵', 'کنکور', 'اتاق |[كنكور]| ۱۴۰۵'],
  ['آرش کمانگیر', 'ارش', '[آرش]| کمانگیر'],
  ['مُحَمَّدِ رضا', 'محمد', '[مُحَمَّدِ]| رضا'],
  ['سید علی\u200cرضا راد', 'علیرضا', 'سید |[علی\u200cرضا]| راد'],
  ['سارا احمدی', 'سارااحمدی', '[سارا احمدی]'],
  ['Sara', 'SA', '[Sa]|ra'],
  ['İzmir', 'zm', 'İ|[zm]|ir'], // its first letter grows when it is made small
  ['Sara', '', 'Sara'],
  ['Sara', 'ب', 'Sara'],
])('marks in “%s” what “%s” finds, and shows the text as it is', (text, query, marked) => {
  const parts = highlightMatch(text, query).map(({ text, hit }) => (hit ? `[${text}]` : text));
  expect(parts.join('|')).toBe(marked);
});
