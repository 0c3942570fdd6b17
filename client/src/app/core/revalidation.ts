import { debounceTime, filter, fromEvent, map, merge, type Observable, share, Subject } from 'rxjs';

const SAME_MOMENT_MS = 50; // a tab that is opened again says so in two events

/** The server has something that was saved earlier and could not be sent then. */
export const arrivedLate = new Subject<void>();

/**
 * What is shown may be old: the student looks at the page again, and has changed something in another tab or on another
 * device, or it has arrived late. For `reloadOn` of whatever can be changed.
 */
export const revalidation: Observable<void> = merge(
  fromEvent(document, 'visibilitychange'),
  fromEvent(window, 'focus'),
  arrivedLate,
).pipe(
  filter(() => document.visibilityState === 'visible'),
  debounceTime(SAME_MOMENT_MS),
  map(() => undefined),
  share(),
);
