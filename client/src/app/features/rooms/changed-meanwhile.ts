import { defer, finalize, map, type Observable } from 'rxjs';

/** What a live event changes in what is shown. */
export type Change<T> = (shown: T) => T;

/** Changes an answer by the events that came while it was on its way, as it may know nothing of them. */
export const changedMeanwhile =
  <T>(changes: Observable<Change<T>>) =>
  (answer: Observable<T>): Observable<T> =>
    defer(() => {
      const heard: Change<T>[] = [];
      const hearing = changes.subscribe(change => heard.push(change));
      return answer.pipe(
        map(data => heard.reduce((shown, change) => change(shown), data)),
        finalize(() => hearing.unsubscribe()),
      );
    });
