/*
 * Shows the running version, its colour theme and the state of updates, with links to the legal
 * pages. The version comes from the build's own info, while the update state, the last check and
 * the server's details are read from the update service's signals. Derived values recompute when
 * those signals change, so nothing is copied into the class. The buttons only pass a request on;
 * the outcome comes back through the same signals.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { clockText, toPersianDigits } from '#contract/rules/digits';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import { buildInfo } from '#app/core/environment';
import { AppUpdateService } from '#app/layout/updates/app-update-service';
import { legalPaths, legalTitles } from '#app/legal/documents/legal-tables';
import { formatJalaliDate } from '#app/shared/persian/dates';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { DebugRow } from '../rows/debug-row';
import { StoreRows } from '../rows/store-rows';
import { SettingsToasts } from '../settings-toast';

/**
 * Keyed by update state. 'idle' and 'checking' have no entry, so `sign` must turn them away before
 * it looks here.
 */
const signs = {
  available: { icon: 'tray', tone: 'var(--color-warning)' },
  error: { icon: 'alert', tone: 'var(--color-error)' },
  current: { icon: 'check', tone: 'var(--color-success)' },
};

/** Which version runs here, whether there is a newer one, and the legal documents. */
@Component({
  selector: 'app-about-tab',
  imports: [DebugRow, Icon, RouterLink, Spinner, StoreRows, UiButton],
  templateUrl: './about-tab.html',
  styleUrl: './about-tab.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AboutTab {
  readonly signOut = output();
  private readonly updates = inject(AppUpdateService);
  private readonly toasts = inject(SettingsToasts);
  protected readonly appVersion = buildInfo.version;
  protected readonly activeTheme = inject(AppearanceService).theme;
  protected readonly updateState = this.updates.state;
  protected readonly sign = computed(() => {
    const state = this.updateState();
    return state === 'idle' || state === 'checking' ? null : signs[state];
  });
  /**
   * A dash stands until a check has been made. The hours and minutes are in the device's own time
   * zone.
   */
  protected readonly lastCheckedLabel = computed(() => {
    const time = this.updates.lastChecked();
    return time ? toPersianDigits(clockText(time.getHours(), time.getMinutes())) : '—';
  });
  /**
   * Until the service has a current version, each value is a dash, so the rows keep their places.
   */
  protected readonly details = computed(() => {
    const current = this.updates.current();
    return [
      { key: 'نسخه سرور', value: current?.version ?? '—' },
      { key: 'تاریخ بیلد', value: current ? formatJalaliDate(current.buildTime) : '—' },
      { key: 'محیط', value: current?.environment ?? '—' },
    ];
  });
  protected readonly legalLinks = (['terms', 'privacy', 'cookies'] as const).map(key => ({
    to: legalPaths[key],
    title: legalTitles[key],
  }));

  protected checkUpdate() {
    this.updates.check();
  }

  protected installUpdate() {
    // The message goes out before the install is started, because the promise is not awaited and
    // nothing here runs after it.
    this.toasts.show('در حال به‌روزرسانی...');
    void this.updates.install();
  }
}
