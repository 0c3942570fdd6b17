/*
 * Keeps the user's recent searches as a plain list, newest first, and moves it to and from storage
 * as JSON. Pushing only returns a new list, so the caller has to save it.
 */
import { recentSearchesKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';
import { isMeaningfulQuery } from '../persian/search-text';

const MAX_SEARCHES = 8;

/** The list with this query first and once, whatever case it was typed in before. */
export function pushRecentSearch(searches: readonly string[], query: string): string[] {
  // A query that is too short changes nothing, but the caller still gets a copy.
  if (!isMeaningfulQuery(query)) return [...searches];
  const others = searches.filter(search => search.toLowerCase() !== query.toLowerCase());
  return [query, ...others].slice(0, MAX_SEARCHES);
}

export function loadRecentSearches(): string[] {
  const stored = storage.readJson(recentSearchesKey);
  if (!Array.isArray(stored)) return [];
  // Filtering comes before the cut, so unusable entries take no places.
  return stored
    .filter((search): search is string => typeof search === 'string' && isMeaningfulQuery(search))
    .slice(0, MAX_SEARCHES);
}

export function saveRecentSearches(searches: readonly string[]) {
  storage.write(recentSearchesKey, JSON.stringify(searches));
}
