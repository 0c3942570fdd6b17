/*
 * Shows how much the app keeps in local storage, exports the settings as a JSON file and clears
 * the local data. The size is measured once, when the component is built. The export joins the
 * appearance held on the device with the groups from the settings store. Clearing first stops the
 * timer's writing and then hands the work to the local data service.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { LocalData } from '#app/features/device/local-data';
import { ActivityTimerService } from '#app/features/timer/engine/activity-timer-service';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SettingsStore } from '../settings-store';
import { SettingsToasts } from '../settings-toast';
import { measureStorage, storageLabel } from './stored-size';

const FILE = 'ketavo-settings.json';

/** What the app keeps on this device. */
@Component({
  selector: 'app-data-tab',
  imports: [ConfirmDialog, Fa, Icon, UiButton],
  templateUrl: './data-tab.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DataTab {
  private readonly appearance = inject(AppearanceService);
  private readonly store = inject(SettingsStore);
  private readonly toasts = inject(SettingsToasts);
  private readonly phone = inject(NativeBridgeService);
  private readonly localData = inject(LocalData);
  private readonly timer = inject(ActivityTimerService);

  /**
   * Passed as a function, so that `localStorage` is first touched inside `measureStorage`. A
   * browser that forbids access throws there, and the catch gives zero bytes and zero keys instead
   * of breaking the tab.
   */
  private readonly size = measureStorage(() => localStorage);
  protected readonly storageKeys = this.size.keys;
  protected readonly storageLabel = storageLabel(this.size.bytes);
  protected readonly confirmClear = signal(false);
  protected readonly clearing = signal(false);

  protected exportSettings() {
    // These are signals, taken out here and called below, so the file holds their values at the
    // moment of the export.
    const { themeId, mode, fontScale, reduceMotion } = this.appearance;
    const settings = {
      exportedAt: new Date().toISOString(),
      appearance: {
        themeId: themeId(),
        themeMode: mode(),
        fontScale: fontScale(),
        reduceMotion: reduceMotion(),
      },
      ...this.store.exported(),
    };
    // Indented by two spaces, so that the file can be read by a person too.
    const file = new File([JSON.stringify(settings, null, 2)], FILE, { type: 'application/json' });
    this.phone.download(file, FILE);
    this.toasts.show('فایل تنظیمات دانلود شد');
  }

  protected clearLocalData() {
    this.clearing.set(true);
    // Has to come before the clearing: a timer that still wrote could put its data back after it
    // was removed.
    this.timer.stopWriting();
    void this.localData.clear();
  }
}
