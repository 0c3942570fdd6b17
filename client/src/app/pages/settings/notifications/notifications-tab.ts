import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { SettingsStore } from '../settings-store';
import { SwitchRows } from '../switch-rows/switch-rows';
import { notificationRows } from './notification-rows';

/** What the student is told about. */
@Component({
  selector: 'app-notifications-tab',
  imports: [SwitchRows],
  templateUrl: './notifications-tab.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NotificationsTab {
  protected readonly store = inject(SettingsStore);
  protected readonly rows = notificationRows;
}
