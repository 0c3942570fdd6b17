import { computed, inject, Injectable, InjectionToken, signal } from '@angular/core';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import type { StorePage, StoreRatingPlugin } from '#app/core/phone/phone-plugins';

/** The stores in which the app can be rated, with the names that users know. */
export const storeNames = { cafebazaar: 'بازار', myket: 'مایکت' };
export type RatingStore = keyof typeof storeNames;

export const isRatingStore = (channel: string | null): channel is RatingStore =>
  channel !== null && Object.hasOwn(storeNames, channel);

/** The phone's way to the app store. On the web every call fails. */
export const STORE_RATING = new InjectionToken<StoreRatingPlugin>('STORE_RATING', {
  providedIn: 'root',
  factory: () => {
    const plugin = inject(PhoneBridge).plugin<StoreRatingPlugin>('StoreRating');
    return {
      installChannel: () => plugin.installChannel(),
      openAppPage: () => plugin.openAppPage(),
      openReviewPage: () => plugin.openReviewPage(),
      isDebugBuild: () => plugin.isDebugBuild(),
    };
  },
});

/** Knows which store installed the phone app, and opens the app's pages there. */
@Injectable({ providedIn: 'root' })
export class StorePageService {
  private readonly isNative = inject(PhoneBridge).isNative;
  private readonly phone = inject(STORE_RATING);
  private readonly analytics = inject(AnalyticsService);
  private readonly notifications = inject(NotificationCenterService);

  private readonly _provider = signal<string | null>(null);
  /** The channel that the app came through, which may be no store. */
  readonly provider = this._provider.asReadonly();
  readonly store = computed(() => {
    const provider = this.provider();
    return isRatingStore(provider) ? provider : null;
  });
  readonly available = computed(() => this.store() !== null);
  readonly storeName = computed(() => {
    const store = this.store();
    return store ? storeNames[store] : '';
  });
  private answer?: Promise<string | null>;

  constructor() {
    if (this.isNative) void this.channel();
  }

  /** Asks the phone once. */
  channel(): Promise<string | null> {
    return (this.answer ??= this.askChannel());
  }

  /** Gives null when no page has opened. */
  async openAppDetails(source: string, { quiet = false } = {}): Promise<StorePage | null> {
    await this.channel();
    if (!this.available()) return null;
    const page = await this.phone.openAppPage().catch(() => null);
    this.analytics.track(AnalyticsEvent.StorePageOpened, { source, result: page ? page.openedIn : 'failed' });
    if (!page && !quiet) this.notifications.toast('مارکت', 'مارکت باز نشد؛ دوباره امتحان کن.', 'error');
    return page;
  }

  openReview(): Promise<void> {
    return this.phone.openReviewPage();
  }

  async isDebugBuild(): Promise<boolean> {
    if (!this.isNative) return false;
    const build = await this.phone.isDebugBuild().catch(() => null);
    return build?.debug === true;
  }

  private async askChannel(): Promise<string | null> {
    if (!this.isNative) return null;
    const answer = await this.phone.installChannel().catch(() => null);
    this._provider.set(answer?.channel ?? null);
    return this.provider();
  }
}
