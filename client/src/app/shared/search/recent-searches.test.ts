/*
 * Checks the order, the limit and the storage of recent searches, with localStorage emptied after
 * each test.
 */
import { afterEach, expect, it } from 'vitest';
import { loadRecentSearches, pushRecentSearch, saveRecentSearches } from './recent-searches';

afterEach(() => localStorage.clear());

it('keeps the last eight searches, each once', () => {
  let searches: string[] = [];
  for (const query of ['Sara', 'a2', 'a3', 'a4', 'a5', 'a6', 'a7', 'a8', 'x', 'a9', 'SARA', 'A3']) {
    searches = pushRecentSearch(searches, query);
  }
  // 'x' is too short to be kept, 'a9' pushes out 'Sara', 'SARA' pushes out 'a2', and 'A3' takes
  // the place of 'a3'.
  expect(searches).toEqual(['A3', 'SARA', 'a9', 'a8', 'a7', 'a6', 'a5', 'a4']);
  saveRecentSearches(searches);
  expect(loadRecentSearches()).toEqual(searches);
});

it.each([
  ['nonsense', []],
  ['{"a": 1}', []],
  ['[7, "a", "سارا", "علی"]', ['سارا', 'علی']],
])('reads %s as %j', (stored, searches) => {
  localStorage.setItem('ketavo_recent_searches', stored);
  expect(loadRecentSearches()).toEqual(searches);
});
