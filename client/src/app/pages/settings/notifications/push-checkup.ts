/*
 * Runs a push checkup when its panel is opened, shows the result as rows, and can show a test
 * notification or copy a report. The checkup is held in one signal, from which the rows and the
 * report are made. Null there means that no answer has come yet. The outcome of a test or a copy
 * goes into a passing message.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { copyText } from '#app/core/copy-text';
import { buildInfo } from '#app/core/environment';
import { temporary } from '#app/core/temporary';
import { type PushCheckup, PushService } from '#app/features/push/push-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { checkupReport, checkupRows } from './checkup-rows';

const SAY_MS = 6000;

/** Finds out why this device gets no push notifications. */
@Component({
  selector: 'push-checkup',
  imports: [Icon, UiButton],
  templateUrl: './push-checkup.html',
  styleUrl: './push-checkup.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PushCheckupPanel {
  private readonly push = inject(PushService);
  protected readonly info = signal<PushCheckup | null>(null);
  /**
   * Empty while there is no checkup, so the template needs no null check for the rows.
   */
  protected readonly rows = computed(() => {
    const info = this.info();
    return info ? checkupRows(info) : [];
  });
  protected readonly message = temporary('', SAY_MS);

  protected onToggle({ target }: Event) {
    // The toggle event of a details element fires on closing as well, and only opening should ask.
    // Each opening asks anew, as permissions may have changed in between.
    if ((target as HTMLDetailsElement).open) void this.load();
  }

  protected async load() {
    // Takes the old rows away first, so that stale answers are not read as the new ones while the
    // checkup runs.
    this.info.set(null);
    this.info.set(await this.push.checkup());
  }

  protected async test() {
    const isShown = await this.push.showTestNotification();
    this.message.show(
      isShown
        ? 'اعلان آزمایشی فرستاده شد. اگر ندیدی، اعلان‌های مرورگر یا سیستم بسته‌اند.'
        : 'نمایش اعلان آزمایشی نشد.',
    );
  }

  protected async copy() {
    const info = this.info();
    // There is nothing to report before the first answer, nor while a new one is awaited.
    if (!info) return;
    const isCopied = await copyText(checkupReport(info, buildInfo.version));
    this.message.show(isCopied ? 'گزارش کپی شد.' : 'کپی نشد. متن را خودت انتخاب کن.');
  }
}
