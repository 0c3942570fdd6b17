import type { NotificationItem as StoredNotification } from '#contract/notifications';

export type ToastTone = 'info' | 'success' | 'warning' | 'error';

/** What happened, as the server tells it, or a word of the app itself, which is shown once and not kept. */
export interface NotificationItem extends StoredNotification {
  local?: true;
  tone?: ToastTone;
}
