/*
 * Subscribes a browser to push messages and keeps the server's record of the subscription up to
 * date. enable waits for the service worker, gets the server's key, subscribes and registers, and
 * a step that fails ends it with a failure of its own. renew does this only where permission is
 * already granted, and reuses a subscription made with the same key. tearDown gives the
 * subscription up in the browser and on the server. Results go into the signals of PushState,
 * which the methods here also read.
 */
import { inject, Injectable } from '@angular/core';
import { SwPush } from '@angular/service-worker';
import { ExternalAccessBreaker } from '#app/core/tracking/external-access-breaker';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import { within } from '#app/core/within';
import { type PushPermission, webPermission } from './push-device';
import { PushState } from './push-state';
import { isValidVapidKey, subscriptionUsesKey, vapidKeyBytes, vapidKeyFromReply } from './server-key';

const SUBSCRIBE_TIMEOUT_MS = 20_000;
const WORKER_TIMEOUT_MS = 25_000;

/** Push messages of a browser, which its service worker shows. */
@Injectable({ providedIn: 'root' })
export class WebPush {
  private readonly worker = inject(SwPush);
  private readonly bridge = inject(PhoneBridge);
  private readonly breaker = inject(ExternalAccessBreaker);
  private readonly state = inject(PushState);
  /**
   * Set by the first valid key and then used for as long as the service lives, without asking the
   * server again.
   */
  private key: string | null = null;
  /**
   * Says why there is no key, so it means something only after serverKey has returned null.
   */
  private keyProblem: 'server-no-key' | 'server-key-error' = 'server-no-key';

  readonly isEnabled = this.worker.isEnabled;
  readonly clicks = this.worker.notificationClicks;

  async readPermission(): Promise<PushPermission> {
    return webPermission();
  }

  /** Renews the server's record, without asking the student anything. */
  async renew() {
    // Subscribing while the permission is undecided would make the browser ask for it.
    if (!this.isEnabled || this.state.permission() !== 'granted') return;
    const current = await this.current();
    const key = await this.serverKey();
    if (!key) return;
    const isUsable = current && subscriptionUsesKey(current, key);
    // A browser refuses to subscribe with a new key while a subscription under another one exists,
    // so the old one has to go first.
    if (current && !isUsable) await current.unsubscribe().catch(() => false);
    const subscription = isUsable ? current : await within(this.subscribe(key), SUBSCRIBE_TIMEOUT_MS, null);
    if (!subscription) {
      this.state.failure.set('browser-no-subscription');
      return this.breaker.failed('push-web');
    }
    this.breaker.succeeded('push-web');
    if (!(await this.register(subscription))) this.state.failure.set('server-register');
  }

  async enable(): Promise<'enabled' | 'denied' | 'failed'> {
    const { failure, permission, progress } = this.state;
    const fail = (reason: Parameters<typeof failure.set>[0]) => {
      failure.set(reason);
      return 'failed' as const;
    };
    if (!this.isEnabled) return fail('worker-off');
    progress.set('کمی صبر کن…');
    if (!(await this.isReady(WORKER_TIMEOUT_MS))) return fail('worker-slow');
    const key = await this.serverKey();
    if (!key) return fail(this.keyProblem);
    const subscription = await this.subscribe(key).catch(() => null);
    if (!subscription) {
      // The browser may have asked during subscribe, so its answer is read afresh. A denial is
      // returned as such and leaves the failure signal as it was; anything else counts as a failed
      // subscription.
      permission.set(webPermission());
      return permission() === 'denied' ? 'denied' : fail('browser-no-subscription');
    }
    permission.set('granted');
    return (await this.register(subscription)) ? 'enabled' : fail('server-register');
  }

  async tearDown() {
    const subscription = await this.current();
    if (!subscription) return;
    // At once, as the page may be closed before the server has answered.
    const unsubscribed = subscription.unsubscribe().catch(() => false);
    // Both promises turn their errors into plain values, so a server that can't be reached doesn't
    // make signing off fail.
    await Promise.all([this.state.remove('webpush', subscription.endpoint), unsubscribed]);
  }

  async isReady(patience: number): Promise<boolean> {
    // The browser's ready promise never rejects and stays pending while no worker is active, so
    // without a limit this could wait forever.
    return this.isEnabled && !!(await within(navigator.serviceWorker.ready, patience, null));
  }

  /** Null when the server could not be asked. */
  async hasServerKey(): Promise<boolean | null> {
    if (await this.serverKey()) return true;
    // A reply with an invalid key counts as no key and gives false, since the server did answer.
    return this.keyProblem === 'server-no-key' ? false : null;
  }

  async showTest(): Promise<boolean> {
    if (!('serviceWorker' in navigator) || this.state.permission() !== 'granted') return false;
    const registration = await navigator.serviceWorker.ready;
    const shown = registration.showNotification('اعلان آزمایشی کتاوو', {
      body: 'اگر این را می‌بینی، اعلان روی این دستگاه نمایش داده می‌شود.',
      icon: '/logo.png',
      data: {
        url: '/settings',
        onActionClick: { default: { operation: 'focusLastFocusedOrOpen', url: '/settings' } },
      },
    });
    return shown.then(
      () => true,
      () => false,
    );
  }

  // These two ask the browser itself: `SwPush` waits for a service worker that controls the page, which one that
  // was loaded past it never has.
  private async subscribe(key: string): Promise<PushSubscription> {
    const { pushManager } = await navigator.serviceWorker.ready;
    return pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: vapidKeyBytes(key) });
  }

  private async current(): Promise<PushSubscription | null> {
    if (!this.isEnabled) return null;
    // Where there is no registration this answers undefined, while ready would go on waiting.
    const registration = await navigator.serviceWorker.getRegistration().catch(() => undefined);
    return (await registration?.pushManager.getSubscription().catch(() => null)) ?? null;
  }

  private register(subscription: PushSubscription) {
    // toJSON gives both keys as base64url text, where getKey would give raw bytes.
    const { keys } = subscription.toJSON();
    return this.state.register({
      transport: 'webpush',
      token: subscription.endpoint,
      p256dh: keys?.['p256dh'],
      auth: keys?.['auth'],
      platform: this.bridge.platform === 'ios' ? 'ios' : 'web',
      userAgent: navigator.userAgent || undefined,
    });
  }

  private async serverKey(): Promise<string | null> {
    if (this.key) return this.key;
    try {
      const key = vapidKeyFromReply(await this.state.readServer());
      // Any reply resets the problem, even after an earlier failed request. An invalid key isn't
      // kept, so the next call asks the server again.
      this.keyProblem = 'server-no-key';
      if (key && isValidVapidKey(key)) this.key = key;
    } catch {
      this.keyProblem = 'server-key-error';
    }
    return this.key;
  }
}
