import { computed, DestroyRef, inject, Injectable, Injector, signal } from '@angular/core';
import { AnalyticsEvent } from '../tracking/analytics-event';
import { AnalyticsService } from '../tracking/analytics-service';
import { AnalyticsTag } from '../tracking/analytics-tag';
import { PhoneBridge } from '../phone/phone-bridge';
import { type InstallOffer, installOffer } from './install-offer';
import { installEnv, type InstallEnv, installPlatform } from './install-platform';
import { isStandalone } from './standalone';

/** Whether the web app can be, or is, installed to the home screen, and how. */
@Injectable({ providedIn: 'root' })
export class InstallService {
  private readonly analytics = inject(AnalyticsService);
  private readonly injector = inject(Injector);
  readonly native = inject(PhoneBridge).isNative;

  readonly canPrompt = computed(() => installOffer() !== null);
  private readonly _isInstalled = signal(this.native || isStandalone());
  readonly isInstalled = this._isInstalled.asReadonly();
  readonly platform = signal(installPlatform(navigator)).asReadonly();
  readonly needsManualSteps = computed(() => this.platform() === 'ios' || !this.canPrompt());
  readonly env = computed((): InstallEnv =>
    this.isInstalled() ? 'hidden' : installEnv(this.platform(), navigator.userAgent),
  );

  private readonly _guideOpen = signal(false);
  readonly guideOpen = this._guideOpen.asReadonly();
  private readonly _guideSource = signal('auth');
  readonly guideSource = this._guideSource.asReadonly();
  /** Gets the focus back when the guide closes. */
  guideOpener: HTMLElement | null = null;

  private readonly _dialogDeclined = signal(0);
  /** How often the browser's prompt was dismissed in this page run. */
  readonly dialogDeclined = this._dialogDeclined.asReadonly();
  private lastSource = 'auto';
  private asked?: InstallOffer;

  constructor() {
    if (this.native) return;
    const installed = () => void this.installed();
    addEventListener('appinstalled', installed);
    inject(DestroyRef).onDestroy(() => removeEventListener('appinstalled', installed));
  }

  /** Shows the browser's prompt; gives whether the user accepted. */
  async promptInstall(source = 'auth'): Promise<boolean> {
    const offer = installOffer();
    if (!offer || offer === this.asked) return false; // a second tap, while the browser asks
    this.asked = offer;
    this.lastSource = source;
    const accepted = await isAccepted(offer);
    installOffer.update(latest => (latest === offer ? null : latest));
    this.report(accepted ? AnalyticsEvent.InstallPromptAccepted : AnalyticsEvent.InstallPromptDismissed);
    if (!accepted) this._dialogDeclined.update(times => times + 1);
    return accepted;
  }

  openGuide(source: string, opener: HTMLElement | null = null) {
    if (this.isInstalled()) return;
    this.lastSource = source;
    this._guideSource.set(source);
    this.guideOpener = opener;
    this._guideOpen.set(true);
    this.report(AnalyticsEvent.InstallGuideOpened);
  }

  closeGuide() {
    this._guideOpen.set(false);
  }

  /** The browser's prompt where there is one, or else the guide. */
  async install(source: string) {
    if (this.env() === 'hidden') return;
    if (this.canPrompt() && this.env() === 'chromium') await this.promptInstall(source);
    else this.openGuide(source);
  }

  private async installed() {
    installOffer.set(null);
    this._isInstalled.set(true);
    this.closeGuide();
    this.report(AnalyticsEvent.AppInstalled);
    // Not part of the start, which the guards bring this service into.
    const { NotificationCenterService } = await import('../notifications/notification-center-service');
    this.injector
      .get(NotificationCenterService)
      .toast('نصب شد!', 'از این به بعد کتاوو روی صفحه‌ات است.', 'success');
  }

  private report(event: AnalyticsEvent) {
    this.analytics.track(event, {
      [AnalyticsTag.Source]: this.lastSource,
      [AnalyticsTag.Platform]: this.platform(),
    });
  }
}

async function isAccepted(offer: InstallOffer): Promise<boolean> {
  try {
    await offer.prompt();
    return (await offer.userChoice).outcome === 'accepted';
  } catch {
    return false; // the browser shows it once, and only after a tap
  }
}
