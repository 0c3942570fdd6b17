/*
 * Chooses the subtitle and the button's label for installing the app, from what the install
 * service knows of the browser and the platform.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { InstallService } from '#app/core/install/install-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Offers to install the web app, where it runs in a browser. */
@Component({
  selector: 'install-row',
  imports: [Icon, UiButton],
  templateUrl: './install-row.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class InstallRow {
  protected readonly install = inject(InstallService);
  /**
   * The browsers that cannot install come first, as they need advice on another browser. Only then
   * does the platform matter, and it changes just the wording.
   */
  protected readonly subtitle = computed(() => {
    const env = this.install.env();
    if (env === 'ios-other') return 'برای نصب باید کتاوو را در Safari باز کنی.';
    if (env === 'unsupported') return 'این مرورگر نصب را پشتیبانی نمی‌کند؛ Chrome یا Edge را امتحان کن.';
    return this.install.platform() === 'desktop'
      ? 'با یک لمس از دسکتاپ باز کن'
      : 'با یک لمس از صفحه گوشی باز کن';
  });
  /**
   * Promises an install only where the browser can be asked for one now. A Chromium browser whose
   * prompt is not available gets the label for the guide, like the other browsers.
   */
  protected readonly action = computed(() =>
    this.install.env() === 'chromium' && this.install.canPrompt() ? 'نصب' : 'راهنما',
  );
}
