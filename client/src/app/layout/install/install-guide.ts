/*
 * Drives the install guide: a tab of written steps for each platform, a direct install through the
 * install service, and a way to copy the site's address for another browser. The tab signal holds
 * an index into the tabs; the steps are computed from it, and it starts at the device's own
 * platform. A declined prompt doesn't close the guide but changes the line that explains the
 * manual way. On destroy, focus returns to the opener kept by the install service.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  signal,
  viewChild,
} from '@angular/core';
import { copyText } from '#app/core/copy-text';
import { InstallService } from '#app/core/install/install-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { temporary } from '#app/core/temporary';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { installSteps, installTabs } from './install-steps';

const HIGHLIGHT_MS = 2600;

/** How the app gets onto the home screen, on this device and on others. It exists while it is open. */
@Component({
  selector: 'app-install-guide',
  imports: [Fa, Icon, NgTemplateOutlet, Sheet, Tabs, UiButton],
  templateUrl: './install-guide.html',
  styleUrl: './install-guide.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class InstallGuide {
  private readonly injector = inject(Injector);
  private readonly notifications = inject(NotificationCenterService);
  protected readonly install = inject(InstallService);
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  protected readonly tabNames = installTabs.map(({ label }) => label);
  /**
   * The platform is read once, at creation, and its index is kept: 'ios' gives 1. A platform id
   * without a tab would give -1, and looking up the steps would then throw.
   */
  private readonly deviceTab = installTabs.findIndex(({ id }) => id === this.install.platform());
  protected readonly tab = signal(this.deviceTab);
  protected readonly ownTab = computed(() => this.tab() === this.deviceTab);
  protected readonly steps = computed(() => installSteps[installTabs[this.tab()]!.id]);

  protected readonly busy = signal(false);
  protected readonly declined = signal(false);
  protected readonly copyFailed = signal(false);
  /** The step that points at the browser's control is highlighted. */
  protected readonly lit = temporary(false, HIGHLIGHT_MS);

  protected readonly isIosSafari = computed(() => this.install.env() === 'ios-safari');
  /**
   * On Safari for iOS the first answer wins even after a declined prompt.
   */
  protected readonly honestLine = computed(() => {
    if (this.isIosSafari()) return 'آیفون نصب مستقیم ندارد؛ از دکمه اشتراک‌گذاری نصب کن.';
    return this.declined()
      ? 'نصب انجام نشد؛ هر وقت خواستی از منو نصب کن.'
      : 'مرورگر هنوز اجازه نصب مستقیم نداده؛ از منو نصب کن.';
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      const opener = this.install.guideOpener;
      // The shared service outlives the guide, so the reference is let go first. The element may
      // have left the page meanwhile, hence the check below.
      this.install.guideOpener = null;
      // Safari doesn't focus what is clicked, so the sheet may not know where it was opened.
      if (opener?.isConnected) opener.focus({ preventScroll: true });
    });
  }

  protected async installNow() {
    this.busy.set(true);
    const isAccepted = await this.install.promptInstall(this.install.guideSource());
    this.busy.set(false);
    if (isAccepted) this.install.closeGuide();
    else this.declined.set(true);
  }

  /**
   * The class is on the step only after the next render, so the scrolling waits for it. The
   * injector is handed over because a click handler runs outside an injection context.
   */
  protected showMe() {
    this.lit.show(true);
    const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
    afterNextRender(
      () => this.list()?.nativeElement.querySelector('.lit')?.scrollIntoView({ block: 'center', behavior }),
      { injector: this.injector },
    );
  }

  /**
   * Copies the origin without path or query. A failed copy returns before the toast, and the flag
   * is cleared first so that a new try doesn't show the old failure.
   */
  protected async copyAddress() {
    this.copyFailed.set(false);
    if (!(await copyText(location.origin))) return this.copyFailed.set(true);
    const browsers = this.install.env() === 'ios-other' ? 'Safari' : 'Chrome یا Edge';
    this.notifications.toast('آدرس کپی شد', `در ${browsers} بگذارش.`, 'success');
  }
}
