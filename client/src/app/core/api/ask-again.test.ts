/*
 * Checks that a request is repeated once after a lost answer, and that a refusal is passed on at
 * once.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { defer, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { askAgain } from './ask-again';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ['a lost answer', [0], 'done'],
  ['an answer that is lost again', [0, 0], 0],
  ['a refusal', [409], 409],
])('after %s says what came of it', (_, failures, told) => {
  // Each subscription takes the next status, and when none is left it succeeds: `[0]` fails first
  // and then gives `done`.
  const statuses = [...failures];
  const request = defer(() => {
    const status = statuses.shift();
    return status === undefined ? of('done') : throwError(() => new HttpErrorResponse({ status }));
  });
  const heard = vi.fn();
  request
    .pipe(askAgain())
    .subscribe({ next: heard, error: ({ status }: HttpErrorResponse) => void heard(status) });
  vi.runAllTimers();
  expect(heard.mock.calls).toEqual([[told]]);
});
