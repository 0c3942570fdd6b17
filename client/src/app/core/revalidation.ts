import { debounceTime, filter, fromEvent, map, merge, type Observable, share } from 'rxjs';
import { unseenChange } from './api/unseen-change';

const SAME_MOMENT_MS = 50; // a tab that is opened again says so in two events

/**
 * What is shown may be old: the student looks at the page again, and has changed something in another tab or on another
 * device, or a change got no answer. For `reloadOn` of whatever can be changed.
 */
export const revalidation: Observable<void> = merge(
  fromEvent(document, 'visibilitychange'),
  fromEvent(window, 'focus'),
  unseenChange,
).pipe(
  filter(() => document.visibilityState === 'visible'),
  debounceTime(SAME_MOMENT_MS),
  map(() => undefined),
  share(),
);
