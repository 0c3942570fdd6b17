import { catchError, type MonoTypeOperatorFunction, switchMap, throwError, timer } from 'rxjs';
import { isNetworkError } from './error-message';

const PAUSE_MS = 1000;

/** For what no form holds: when the line has lost an answer, a second request learns that it is done. */
export const askAgain =
  <T>(): MonoTypeOperatorFunction<T> =>
  request =>
    request.pipe(
      catchError((failure: unknown) =>
        isNetworkError(failure) ? timer(PAUSE_MS).pipe(switchMap(() => request)) : throwError(() => failure),
      ),
    );
