import {
  concat,
  defer,
  distinctUntilChanged,
  map,
  merge,
  type Observable,
  share,
  skip,
  startWith,
  timer,
} from 'rxjs';
import { nextTehranMidnight, tehranDayKey } from '#contract/rules/tehran-day';
import { revalidation } from './revalidation';

const A_LITTLE_MS = 1000;

/** Study counts for a day of Tehran; the calendar and the mood go by the clock of this device. */
const today = () => `${new Date().toDateString()} ${tehranDayKey(new Date())}`;

function untilMidnight(): number {
  const now = new Date();
  const own = new Date(now).setHours(24, 0, 0, 0);
  return Math.min(own, nextTehranMidnight(now).getTime()) - now.getTime() + A_LITTLE_MS;
}

const midnights: Observable<unknown> = defer(() => concat(timer(untilMidnight()), midnights));

/** The student's day has changed: told just after midnight, or when the page is seen again. */
export const newDay: Observable<void> = defer(() =>
  merge(midnights, revalidation).pipe(
    map(today),
    startWith(today()),
    distinctUntilChanged(),
    skip(1),
    map(() => undefined),
  ),
).pipe(share());
