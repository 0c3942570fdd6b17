import { type MonoTypeOperatorFunction, retry, throwError, timer } from 'rxjs';
import { isNetworkError } from './error-message';

const PAUSE_MS = 1000;

/** For what no form holds: when the line has lost an answer, a second request learns that it is done. */
export const askAgain = <T>(): MonoTypeOperatorFunction<T> =>
  retry({
    count: 1,
    delay: (failure: unknown) => (isNetworkError(failure) ? timer(PAUSE_MS) : throwError(() => failure)),
  });
