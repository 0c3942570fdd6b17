import { envelopeMessage, errorMessage, isUnauthorized } from '../api/error-message';
import type { NotificationCenterService } from './notification-center-service';

type Toaster = Pick<NotificationCenterService, 'toast'>;

/** Says that a request failed. An ended session is told elsewhere. */
export function toastRequestError(toaster: Toaster, title: string, failure: unknown, fallback?: string) {
  if (!isUnauthorized(failure)) toaster.toast(title, errorMessage(failure, fallback), 'error');
}

/** Says that the server did not do it, in its own words if they are fit. */
export function toastEnvelopeError(toaster: Toaster, title: string, reply: unknown, fallback?: string) {
  toaster.toast(title, envelopeMessage(reply, fallback), 'error');
}
