import { computed, effect, inject, untracked } from '@angular/core';
import type { NotificationItem } from '#contract/notifications';
import { NotificationCenterService } from './notification-center-service';

/** Calls back when a notification of this type arrives. Call it where you may inject. */
export function whenNotified(type: string, callback: (item: NotificationItem) => void) {
  const { items } = inject(NotificationCenterService);
  const newest = computed(() => items().find(item => item.type === type));
  let known = newest()?.id;
  effect(() => {
    const item = newest();
    if (item?.id === known) return;
    known = item?.id;
    if (item) untracked(() => callback(item));
  });
}
