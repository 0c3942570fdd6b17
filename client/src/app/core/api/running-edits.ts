import type { HttpInterceptorFn } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, finalize, first, type Observable, switchMap } from 'rxjs';

/** Counts the edits that have no answer yet. */
@Injectable({ providedIn: 'root' })
export class RunningEdits {
  readonly count = new BehaviorSubject(0);

  /** Asks when none is left: the answer may know nothing of them, and would show for a moment what was before. */
  askAfter<T>(question: Observable<T>): Observable<T> {
    return this.count.pipe(
      first(count => !count),
      switchMap(() => question),
    );
  }
}

export const runningEditsInterceptor: HttpInterceptorFn = (request, next) => {
  if (['GET', 'POST'].includes(request.method)) return next(request);
  const { count } = inject(RunningEdits);
  count.next(count.value + 1);
  return next(request).pipe(finalize(() => count.next(count.value - 1)));
};
