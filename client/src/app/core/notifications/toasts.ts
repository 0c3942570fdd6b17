import { errorMessage, isUnauthorized } from '../api/error-message';
import type { NotificationCenterService } from './notification-center-service';

type Toaster = Pick<NotificationCenterService, 'toast'>;

/** Says that a request failed. An ended session is told elsewhere. */
export function toastRequestError(toaster: Toaster, title: string, failure: unknown, fallback?: string) {
  if (!isUnauthorized(failure)) toaster.toast(title, errorMessage(failure, fallback), 'error');
}
