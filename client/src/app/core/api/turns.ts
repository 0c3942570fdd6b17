import { defer, finalize, type Observable, ReplaySubject, switchMap } from 'rxjs';

/** Sends what has the same key one after the other, so that the newest holds at the end. */
export class Turns {
  /** Each says when it is over. */
  private readonly running = new Map<string, Observable<void>>();

  has(key: string): boolean {
    return this.running.has(key);
  }

  take<T>(key: string, request: Observable<T>): Observable<T> {
    return defer(() => {
      const before = this.running.get(key);
      const over = new ReplaySubject<void>(1);
      this.running.set(key, over);
      return (before ? before.pipe(switchMap(() => request)) : request).pipe(
        finalize(() => {
          if (this.running.get(key) === over) this.running.delete(key);
          over.next();
          over.complete();
        }),
      );
    });
  }
}
