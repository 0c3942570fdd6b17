import { HttpErrorResponse } from '@angular/common/http';
import { errorCodeOf } from '../api/error-message';

/** "network" says nothing about the session: the server was not reached, or is busy. */
export type RefreshOutcome = 'ok' | 'network' | 'unauthorized' | 'suspended' | 'deleted';

export function refreshOutcomeOf(failure: unknown): RefreshOutcome {
  if (!(failure instanceof HttpErrorResponse)) return 'network';
  const { status } = failure;
  const isRefusal = (failure.error as { success?: unknown } | null)?.success === false;
  // Otherwise below 400 is what some machine on the way made of the answer.
  if ((status < 400 && !isRefusal) || status === 408 || status === 429 || status >= 500) return 'network';
  const code = errorCodeOf(failure);
  if (code === 'Identity.AccountSuspended') return 'suspended';
  return code === 'Identity.AccountDeleted' ? 'deleted' : 'unauthorized';
}
