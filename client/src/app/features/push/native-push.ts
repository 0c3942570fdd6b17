/*
 * Ties the phone's push plugin to `PushState`: reads and requests permission, obtains a token and
 * has it registered with the server. `renew` does so quietly for a permission already given,
 * `enable` at the student's wish and with a result. In both, the token arrives through a listener
 * and not from the call itself, so `bind` must come before `register`. `answers` tells `renew`
 * that something came back, while `waiting` hands the answer to `enable`.
 */
import { inject, Injectable } from '@angular/core';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { ExternalAccessBreaker } from '#app/core/tracking/external-access-breaker';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import type { AppSettingsPlugin, PushPlugin, ReceivedPush } from '#app/core/phone/phone-plugins';
import type { PushPermission } from './push-device';
import { classifyNativePushError } from './push-failures';
import { PushState } from './push-state';

const ANSWER_TIMEOUT_MS = 20_000;
const ENABLE_TIMEOUT_MS = 15_000;
const CHANNEL = {
  id: 'ketavo_reminders',
  name: 'یادآورها',
  description: 'یادآور مطالعه، رویدادهای تقویم و خبرهای حساب شما',
  importance: 4,
  visibility: 1,
  lights: true,
  vibration: true,
} as const;

type Answer = 'ok' | 'server' | { error: unknown };

/** Push messages of the phone app, by the phone maker's service. */
@Injectable({ providedIn: 'root' })
export class NativePush {
  private readonly bridge = inject(PhoneBridge);
  private readonly plugin = this.bridge.plugin<PushPlugin>('PushNotifications');
  private readonly appSettings = this.bridge.plugin<AppSettingsPlugin>('AppSettings');
  private readonly breaker = inject(ExternalAccessBreaker);
  private readonly analytics = inject(AnalyticsService);
  private readonly state = inject(PushState);

  /** Whether a token that arrives by itself may be registered. */
  mayRegister: () => boolean = () => false;
  received: (push: ReceivedPush) => void = () => undefined;
  tapped: (data: unknown) => void = () => undefined;

  private token: string | null = null;
  private answers = 0;
  private bound?: Promise<unknown>;
  private waiting: ((answer: Answer) => void) | null = null;
  private isServed?: boolean;

  /** Without a server that sends to phones there is nothing to allow. */
  async readPermission(): Promise<PushPermission> {
    // The server's answer is kept, also when it is no. If the question fails, nothing is kept and
    // the next call asks again.
    this.isServed ??= (await this.state.readServer()).transports?.includes('fcm') ?? false;
    return this.isServed ? toPermission((await this.plugin.checkPermissions()).receive) : 'unsupported';
  }

  async renew() {
    this.state.permission.set(await this.readPermission());
    if (this.state.permission() !== 'granted' || !(await this.isAvailable())) return;
    await this.bind();
    // Noted before the call, as the answer may arrive while the call is still running.
    const before = this.answers;
    try {
      await this.plugin.register();
    } catch (error) {
      this.state.failure.set(classifyNativePushError(error));
      return this.breaker.failed('push-native');
    }
    // A token or an error raises the count, so only silence is reported here. The error listener
    // reports its own failure, which would otherwise count twice.
    setTimeout(() => this.answers === before && this.breaker.failed('push-native'), ANSWER_TIMEOUT_MS);
  }

  async enable(): Promise<'enabled' | 'denied' | 'unsupported' | 'failed'> {
    const { failure, permission, progress } = this.state;
    const checked = await this.plugin.checkPermissions().catch(() => null);
    if (!checked) return 'unsupported';
    // The phone is asked only while the matter is open; an earlier refusal is taken as it stands.
    const isOpen = toPermission(checked.receive) === 'prompt';
    const { receive } = isOpen ? await this.plugin.requestPermissions() : checked;
    permission.set(toPermission(receive));
    if (permission() !== 'granted') return 'denied';
    if (!(await this.isAvailable())) {
      failure.set('firebase-missing');
      return 'failed';
    }
    await this.bind();
    progress.set('کمی صبر کن…');
    const answer = await this.registerAndWait();
    if (answer === 'ok') return 'enabled';
    // Null means that no answer came in time and ends as 'device-register'; an error from the
    // phone is classified instead.
    if (answer === 'server') failure.set('server-register');
    else failure.set(answer ? classifyNativePushError(answer.error) : 'device-register');
    return 'failed';
  }

  async tearDown() {
    // Taken out before anything is awaited, so a second call finds no token to remove again.
    const { token } = this;
    this.token = null;
    // At once, as the app may be closed before the server has answered.
    await Promise.all([token && this.state.remove('fcm', token), this.unregister()]);
  }

  openAppSettings(): Promise<boolean> {
    return this.appSettings.openNotificationSettings().then(
      () => true,
      () => false,
    );
  }

  private async unregister() {
    // A failure is swallowed, so it cannot make `tearDown` fail.
    if (await this.isAvailable()) await this.plugin.unregister().catch(() => undefined);
  }

  private async isAvailable(): Promise<boolean> {
    // A failed question counts as unavailable, just like a no.
    const answer = await this.appSettings.pushAvailable().catch(() => null);
    if (answer?.available === true) return true;
    this.analytics.track(AnalyticsEvent.PushUnavailable);
    return false;
  }

  private registerAndWait(): Promise<Answer | null> {
    return new Promise(resolve => {
      const timer = setTimeout(() => settle(null), ENABLE_TIMEOUT_MS);
      const settle = (answer: Answer | null) => {
        clearTimeout(timer);
        // Once this is empty, a late token is treated as one that came by itself and needs
        // `mayRegister`.
        this.waiting = null;
        resolve(answer);
      };
      // Set before the call, so that an early answer finds somebody waiting.
      this.waiting = settle;
      this.plugin.register().catch((error: unknown) => settle({ error }));
    });
  }

  private bind(): Promise<unknown> {
    // Keeps the promise itself, so that calls at the same time share one binding and no listener
    // is added twice.
    return (this.bound ??= this.listen());
  }

  private async listen() {
    // Without the channel the listeners are still attached.
    await this.plugin.createChannel(CHANNEL).catch(() => undefined);
    await Promise.all([
      this.plugin.addListener('registration', ({ value }) => void this.register(value)),
      this.plugin.addListener('registrationError', ({ error }) => {
        this.answers++;
        this.breaker.failed('push-native');
        this.state.subscribed.set(false);
        this.waiting?.({ error });
      }),
      this.plugin.addListener('pushNotificationReceived', push => this.received(push)),
      this.plugin.addListener('pushNotificationActionPerformed', ({ notification }) =>
        this.tapped(notification.data ?? {}),
      ),
    ]);
  }

  private async register(token: string) {
    this.answers++;
    this.breaker.succeeded('push-native');
    // While `enable` waits, the student has just asked for it, so `mayRegister` is not consulted.
    if (!this.waiting && !this.mayRegister()) return; // turned off, or signed out, since it was asked for
    this.token = token;
    const platform = this.bridge.platform === 'ios' ? 'ios' : 'android';
    const isKept = await this.state.register({ transport: 'fcm', token, platform });
    if (!isKept) this.state.subscribed.set(false);
    // `enable` may have stopped waiting while the server was answering; then nobody is told.
    this.waiting?.(isKept ? 'ok' : 'server');
  }
}

/**
 * Any other answer of the phone counts as 'prompt', so `enable` will ask.
 */
function toPermission(answer: string): PushPermission {
  return answer === 'granted' || answer === 'denied' ? answer : 'prompt';
}
