import { map, type Observable, scan, startWith, withLatestFrom } from 'rxjs';

/** What a live event changes in what is shown. */
export type Change<T> = (shown: T) => T;

/** Changes an answer by the events that came while it was on its way, as it may know nothing of them. */
export const changedMeanwhile =
  <T>(changes: Observable<Change<T>>) =>
  (answer: Observable<T>): Observable<T> =>
    answer.pipe(
      withLatestFrom(
        changes.pipe(
          scan((all: Change<T>[], change) => [...all, change], []),
          startWith([]),
        ),
      ),
      map(([data, heard]) => heard.reduce((shown, change) => change(shown), data)),
    );
