/*
 * Shows the count of unread notifications on a bell that toggles the panel. Both the count and the
 * open state belong to the notification centre, which the panel reads too, so the bell keeps no
 * state of its own.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { Icon } from '#app/shared/widgets/icon/icon';

@Component({
  selector: 'app-notification-bell',
  imports: [Icon],
  templateUrl: './notification-bell.html',
  styleUrl: './notification-bell.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NotificationBell {
  private readonly notifications = inject(NotificationCenterService);
  protected readonly open = this.notifications.panelOpen;
  protected readonly unread = this.notifications.unreadCount;
  /**
   * 99 is still written out, while 100 becomes '۹۹+'. The label below keeps the exact number.
   */
  protected readonly badge = computed(() => (this.unread() > 99 ? '۹۹+' : toPersianDigits(this.unread())));
  protected readonly label = computed(() =>
    this.unread() > 0 ? `اعلان‌ها — ${toPersianDigits(this.unread())} خوانده‌نشده` : 'اعلان‌ها',
  );

  protected toggle(click: Event) {
    click.stopPropagation(); // the panel closes on clicks that reach the page
    this.notifications.togglePanel();
  }
}
