/*
 * Turns push messages on and off for this device, keeps the registration in step with the session,
 * and opens or shows what arrives. The work is done by one of two ways, native or web, chosen
 * once; both report through the shared state, which is passed on read-only. init() runs after each
 * sign-in and renews quietly, while enable() and disable() are the student's own choices. Removal
 * at sign-out is kept as a promise that later registrations wait for, so the two can't overlap.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ExternalAccessBreaker } from '#app/core/tracking/external-access-breaker';
import { environment } from '#app/core/environment';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NotificationDedupe } from '#app/core/notifications/notification-dedupe';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import type { ReceivedPush } from '#app/core/phone/phone-plugins';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { SignOutHooks } from '#app/core/session/sign-out-hooks';
import { storage } from '#app/core/storage';
import { within } from '#app/core/within';
import { NativePush } from './native-push';
import { detectIosWithoutHomeScreen, type PushPermission, pushTargetUrl } from './push-device';
import type { PushFailure } from './push-failures';
import { PushState } from './push-state';
import { WebPush } from './web-push';

/**
 * Begins with the prefix that the prompt scheduler listens for, so turning push off in one tab
 * also closes the question in the others.
 */
const OFF_KEY = 'ketavo_push_off';
const AUTO_TRY_PAUSE_MS = 30_000;
const CHECKUP_TIMEOUT_MS = 1500;
const FOREGROUND_TIMEOUT_MS = 3000;

export type PushEnableResult = 'enabled' | 'denied' | 'unsupported' | 'ios-needs-home-screen' | 'failed';

/** What the settings show when messages do not arrive. */
export interface PushCheckup {
  platform: 'ios' | 'android' | 'web';
  supported: boolean;
  permission: PushPermission;
  /** Null where nobody can tell; `serverKey` as well. */
  ready: boolean | null;
  serverKey: boolean | null;
  registered: boolean;
  registeredAt: number | null;
  failure: PushFailure | null;
  devBuild: boolean;
}

/** Lets notifications reach this device while the app is closed, and opens what they are about. */
@Injectable({ providedIn: 'root' })
export class PushService {
  private readonly bridge = inject(PhoneBridge);
  private readonly state = inject(PushState);
  private readonly web = inject(WebPush);
  private readonly native = inject(NativePush);
  private readonly breaker = inject(ExternalAccessBreaker);
  private readonly dedupe = inject(NotificationDedupe);
  private readonly notifications = inject(NotificationCenterService);
  private readonly session = inject(AuthSessionService);
  private readonly router = inject(Router);
  private readonly destroy = inject(DestroyRef);

  readonly isNative = this.bridge.isNative;
  private readonly way = this.isNative ? this.native : this.web;
  readonly permission = this.state.permission.asReadonly();
  readonly subscribed = this.state.subscribed.asReadonly();
  readonly failure = this.state.failure.asReadonly();
  readonly progress = this.state.progress.asReadonly();
  readonly registeredAt = this.state.registeredAt.asReadonly();
  readonly deviceLabel = this.state.deviceLabel;
  readonly blocked = computed(() => this.permission() === 'denied');
  readonly supported = computed(() => this.permission() !== 'unsupported');
  readonly needsHomeScreen = !this.isNative && detectIosWithoutHomeScreen();
  private readonly _busy = signal(false);
  readonly busy = this._busy.asReadonly();

  /**
   * Reset at each sign-out, unlike isListening, because the listeners are added once and serve
   * each student in turn.
   */
  private booted = false;
  private isListening = false;
  private lastAutoTry = 0;
  /** Ends when the last student's registration is gone. It would take with it what is registered before. */
  private unregistering = Promise.resolve();

  constructor() {
    // Asked anew for each token, so a late one is judged by the session and the choice of that
    // moment.
    this.native.mayRegister = () => this.session.isAuthenticated() && !this.isTurnedOff();
    this.native.received = push => this.showReceived(push);
    this.native.tapped = data => this.openFromPayload(data);
    inject(SignOutHooks).register(() => this.handleSignOut());
    // A session that was found to have ended when the app started has left the device registered.
    if (!this.session.isAuthenticated() && this.registeredAt()) void this.handleSignOut();
  }

  /** Once for each sign-in. */
  async init() {
    if (this.booted) return;
    // Set before the wait, so a second call in the meantime does nothing.
    this.booted = true;
    // Comes before the check of the choice, so that a click on an older message still opens its
    // page when push is off.
    this.listen();
    if (!this.isTurnedOff()) await this.autoSync();
  }

  async enable(): Promise<PushEnableResult> {
    // Comes before the failure is cleared, so a second press can't wipe what the running attempt
    // reports.
    if (this.busy()) return 'failed';
    const { failure, progress } = this.state;
    failure.set(null);
    if (this.needsHomeScreen) return 'ios-needs-home-screen';
    const permission = this.permission();
    if (permission === 'unsupported' || permission === 'denied') return permission;
    if (!navigator.onLine) {
      failure.set('offline');
      return 'failed';
    }
    this._busy.set(true);
    try {
      await this.unregistering;
      const result = await this.way.enable();
      // Only success undoes an earlier "off"; after a failed try the device stays turned off.
      if (result === 'enabled') storage.remove(OFF_KEY);
      return result;
    } catch {
      // Whatever is thrown is reported as "offline", a failure that invites another try.
      failure.set('offline');
      return 'failed';
    } finally {
      progress.set('');
      this._busy.set(false);
    }
  }

  async disable() {
    if (this.busy()) return;
    this._busy.set(true);
    // Written before the removal starts, so a token that arrives during it is no longer
    // registered.
    storage.write(OFF_KEY, '1');
    await this.tearDown();
    this._busy.set(false);
  }

  async checkup(): Promise<PushCheckup> {
    const { isNative, needsHomeScreen } = this;
    // In a browser, "ios" means an Apple device without the app on its home screen; one that has
    // it there is reported as "web".
    const isIos = isNative ? this.bridge.platform === 'ios' : needsHomeScreen;
    const common = {
      supported: this.supported() && !needsHomeScreen,
      permission: this.permission(),
      registered: this.subscribed(),
      registeredAt: this.registeredAt(),
      failure: this.failure(),
      devBuild: !isNative && !this.web.isEnabled,
    };
    if (isNative) {
      // On a phone only a known fault can be told for certain: these two give false, anything else
      // stays null.
      const isBroken = common.failure === 'firebase-missing' || common.failure === 'no-google-services';
      return {
        ...common,
        platform: isIos ? 'ios' : 'android',
        ready: isBroken ? false : null,
        serverKey: null,
      };
    }
    const ready = await this.web.isReady(CHECKUP_TIMEOUT_MS);
    // Without a ready worker the key isn't asked for, and null says that it is unknown, not
    // missing.
    const serverKey = ready ? await this.web.hasServerKey() : null;
    // The failure is read again, since it may have changed during the waits above.
    return { ...common, failure: this.failure(), platform: isIos ? 'ios' : 'web', ready, serverKey };
  }

  async showTestNotification(): Promise<boolean> {
    return !this.isNative && this.web.showTest();
  }

  async openAppSettings(): Promise<boolean> {
    return this.isNative && this.native.openAppSettings();
  }

  private listen() {
    if (this.isListening) return;
    this.isListening = true;
    if (!this.isNative && this.web.isEnabled) {
      const clicks = this.web.clicks.subscribe(({ notification }) => void this.clicked(notification.data));
      this.destroy.onDestroy(() => clicks.unsubscribe());
    }
    // The event comes on hiding as well as on showing; only the return is of interest.
    const returned = () => document.hidden || void this.refreshPermission();
    document.addEventListener('visibilitychange', returned);
    this.destroy.onDestroy(() => document.removeEventListener('visibilitychange', returned));
  }

  /** The student may have been to the system's settings. */
  private async refreshPermission() {
    // If the permission can't be read, the last known one stays.
    const permission = await this.way.readPermission().catch(() => this.permission());
    this.state.permission.set(permission);
    // Catches the student who has just allowed notifications in the system's settings, but leaves
    // a device that was turned off by choice alone.
    const isMissing = this.booted && permission === 'granted' && !this.subscribed() && !this.isTurnedOff();
    if (isMissing && !this.busy()) await this.autoSync();
  }

  private async autoSync() {
    const now = Date.now();
    // Each return to the app may lead here, so tries keep 30 seconds apart: after one at 0 s, a
    // return at 20 s does nothing and one at 30 s tries again.
    if (now - this.lastAutoTry < AUTO_TRY_PAUSE_MS) return;
    // Checked before the time is noted, so a refusal by the breaker doesn't use up the pause.
    if (!this.breaker.allowed(this.isNative ? 'push-native' : 'push-web')) return;
    this.lastAutoTry = now;
    await this.unregistering;
    // Nobody has asked for this try, so an error is swallowed; the next return or sign-in tries
    // again.
    await this.way.renew().catch(() => undefined);
  }

  private handleSignOut(): Promise<void> {
    this.dedupe.clear();
    this.booted = false;
    this.lastAutoTry = 0; // the next student need not wait
    // The choice belonged to the student who leaves, so the next one starts without it.
    storage.remove(OFF_KEY);
    // Stored in the same step in which the removal starts, so an init() that follows at once
    // already finds it and waits.
    return (this.unregistering = this.tearDown());
  }

  private async tearDown() {
    await this.way.tearDown().catch(() => undefined);
    // Set even if the removal failed: this device no longer counts as registered.
    this.state.subscribed.set(false);
  }

  private isTurnedOff = () => storage.read(OFF_KEY) === '1';

  private showReceived({ title, body, data }: ReceivedPush) {
    // The hub may have brought the same notification already; then its id is taken and no second
    // toast appears. The session is checked first, so a push without a student claims nothing.
    if (!this.session.isAuthenticated() || !this.dedupe.claim(idOf(data))) return;
    this.notifications.toast(title || 'اعلان', body ?? '');
    this.notifications.refreshUnreadCount();
  }

  /** Every open tab hears of it, but the student is brought to one of them only. */
  private async clicked(data: unknown) {
    // A visible tab acts at once. A hidden one waits up to 3 seconds to be brought to the front,
    // and otherwise leaves the click to another tab.
    const isInFront = !document.hidden || (await within(nextShown(), FOREGROUND_TIMEOUT_MS, false));
    if (isInFront) this.openFromPayload(data);
  }

  private openFromPayload(data: unknown) {
    // The student is about to see this notification, so its id is claimed and a copy that arrives
    // later makes no toast.
    this.dedupe.claim(idOf(data));
    const ownHost = new URL(environment.webUrl).host;
    const { url } = (data ?? {}) as { url?: unknown };
    const target = pushTargetUrl(url, [ownHost, `www.${ownHost}`]);
    if (target) void this.router.navigateByUrl(target);
  }
}

const nextShown = () =>
  new Promise<boolean>(resolve =>
    document.addEventListener('visibilitychange', () => resolve(true), { once: true }),
  );

function idOf(data: unknown): string | null {
  const { notificationId, id } = (data ?? {}) as { notificationId?: unknown; id?: unknown };
  // The fallback applies only to null or undefined: an empty notificationId is not replaced by id
  // and ends as null.
  const found = notificationId ?? id;
  // Gives the id without outer spaces, so " b " and "b" count as the same message; a number or a
  // blank text gives null.
  return (typeof found === 'string' && found.trim()) || null;
}
