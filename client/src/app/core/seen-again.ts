import { debounceTime, filter, fromEvent, map, merge, type Observable, share } from 'rxjs';

const SAME_MOMENT_MS = 50; // a tab that is opened again says so in two events

/**
 * The student looks at the page again: what it shows may have been changed in another tab or on another device. For
 * `reloadOn` of lists that are changed in several places.
 */
export const seenAgain: Observable<void> = merge(
  fromEvent(document, 'visibilitychange'),
  fromEvent(window, 'focus'),
).pipe(
  filter(() => document.visibilityState === 'visible'),
  debounceTime(SAME_MOMENT_MS),
  map(() => undefined),
  share(),
);
