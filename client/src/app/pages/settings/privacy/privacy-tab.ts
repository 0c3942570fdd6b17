/*
 * Hands the privacy rows and the settings store to its template; the values, the saving and the
 * undoing of a refused change are all the store's work.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { SettingsStore } from '../settings-store';
import { SwitchRows } from '../switch-rows/switch-rows';
import { privacyRows } from './privacy-rows';

/** What others see of the profile. */
@Component({
  selector: 'app-privacy-tab',
  imports: [SwitchRows],
  templateUrl: './privacy-tab.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PrivacyTab {
  protected readonly store = inject(SettingsStore);
  protected readonly rows = privacyRows;
}
