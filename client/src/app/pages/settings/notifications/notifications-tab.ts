/*
 * Shows whether push is on for this device and offers the switches for the kinds of notification.
 * The device's state comes from the push service, and the kinds come from the settings store, so
 * the two are changed apart from each other. The service's answers are folded into one of four
 * states, from which the status text is chosen. Switching on goes through the prompt scheduler,
 * while switching off is done here.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { PushService } from '#app/features/push/push-service';
import { Switch } from '#app/shared/forms/switch';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SettingsStore } from '../settings-store';
import { SettingsToasts } from '../settings-toast';
import { SwitchRows } from '../switch-rows/switch-rows';
import { notificationRows } from './notification-rows';
import { PushCheckupPanel } from './push-checkup';

/** Whether this device is told anything while the app is closed, and what the student is told about. */
@Component({
  selector: 'app-notifications-tab',
  imports: [Icon, PushCheckupPanel, Switch, SwitchRows, UiButton],
  templateUrl: './notifications-tab.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NotificationsTab {
  private readonly pushPrompt = inject(PushPromptScheduler);
  private readonly toasts = inject(SettingsToasts);
  protected readonly store = inject(SettingsStore);
  protected readonly push = inject(PushService);
  protected readonly rows = notificationRows;

  /**
   * The order decides: a device that cannot get push is 'unsupported' whatever else holds, and a
   * blocked one is 'blocked' even if it is still subscribed. 'on' and 'off' are left for a device
   * where push can work.
   */
  protected readonly pushState = computed(() => {
    if (this.push.needsHomeScreen || !this.push.supported()) return 'unsupported';
    if (this.push.blocked()) return 'blocked';
    return this.push.subscribed() ? 'on' : 'off';
  });
  protected readonly pushStatus = computed(() => {
    // `pushState` counts this case as 'unsupported', but here the student can do something about
    // it, so it gets its own text before the lookup.
    if (this.push.needsHomeScreen) return 'برای روشن کردن، اول باید کتاوو را به صفحه اصلی اضافه کنی';
    return {
      unsupported: `${this.push.isNative ? 'این اپلیکیشن' : 'این مرورگر'} نمی‌تواند اعلان بفرستد؛ اعلان‌ها را داخل برنامه می‌بینی`,
      blocked: 'سیستم اعلان‌های کتاوو را بسته است؛ برای روشن کردن بزن',
      on: `روشن است؛ روی «${this.push.deviceLabel}» خبرت می‌کنیم`,
      off: 'خاموش است؛ وقتی برنامه بسته است خبری نمی‌گیری',
    }[this.pushState()];
  });

  protected async togglePush() {
    // A tap while an earlier change is still running is dropped, so that two changes do not
    // overlap.
    if (this.push.busy()) return;
    // Only opens the prompt. Whether the device gets subscribed is decided there, so no toast is
    // shown here.
    if (!this.push.subscribed()) return this.pushPrompt.openFromSettings();
    await this.push.disable();
    // Comes after the await, so a `disable` that throws is not announced as done.
    this.toasts.show('اعلان‌ها روی این دستگاه خاموش شد');
  }

  protected async openNotificationSettings() {
    // Where the app's settings could not be opened, the prompt is opened in their place.
    if (!(await this.push.openAppSettings())) this.pushPrompt.openFromSettings();
  }
}
