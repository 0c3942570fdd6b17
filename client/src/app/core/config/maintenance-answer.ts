import { HttpErrorResponse } from '@angular/common/http';
import { isObject, normalizeEnvelope } from '../api/envelope';

/** What the server said, if this failure is its answer during maintenance. */
export function maintenanceAnswer(failure: unknown): { message: string | null } | null {
  const isAnswer = failure instanceof HttpErrorResponse && failure.status === 503 && isObject(failure.error);
  const envelope = isAnswer ? normalizeEnvelope(failure.error) : null;
  return envelope?.errorCode === 'System.Maintenance' ? { message: envelope.message } : null;
}
