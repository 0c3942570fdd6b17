/*
 * Keeps what is known of this device's push messages in signals and makes the three server calls
 * about them. A transport such as WebPush obtains a token and gives it to register, which adds the
 * device's label and the app's version. Only when the server accepts do the signals and the stored
 * time change, so they describe a record the server took. A refused or failed subscribe call comes
 * back as false, and the caller sets the failure to show.
 */
import { inject, Injectable, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { PushEndpoints, PushServer, PushSubscriptionRequest } from '#contract/push';
import { serverApi } from '#app/core/api/server-api';
import { buildInfo } from '#app/core/environment';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import { storage } from '#app/core/storage';
import { pushDeviceLabel, type PushPermission, webPermission } from './push-device';
import type { PushFailure } from './push-failures';

const REGISTERED_KEY = 'ketavo_push_registered_at';

type Registration = Pick<PushSubscriptionRequest, 'transport' | 'token' | 'platform'> &
  Partial<PushSubscriptionRequest>;

/** What is known about this device's push messages, and the server's record of it. */
@Injectable({ providedIn: 'root' })
export class PushState {
  private readonly ask = serverApi<PushEndpoints>();
  private readonly bridge = inject(PhoneBridge);
  readonly deviceLabel = pushDeviceLabel(this.bridge.platform);
  readonly permission = signal<PushPermission>(this.bridge.isNative ? 'unsupported' : webPermission());
  readonly subscribed = signal(false);
  readonly failure = signal<PushFailure | null>(null);
  readonly progress = signal('');
  readonly registeredAt = signal(readTime());

  /** Whether the server will send messages to this device. */
  async register(registration: Registration): Promise<boolean> {
    // The registration is spread last, so a label or version that the caller gives replaces the
    // default.
    const body: PushSubscriptionRequest = {
      deviceLabel: this.deviceLabel,
      appVersion: buildInfo.version,
      ...registration,
    };
    const isKept = await firstValueFrom(this.ask('POST /notifications/push/subscribe', { body })).then(
      () => true,
      () => false,
    );
    if (!isKept) return false;
    const now = Date.now();
    this.subscribed.set(true);
    this.failure.set(null);
    this.registeredAt.set(now);
    storage.write(REGISTERED_KEY, String(now));
    return true;
  }

  /** Nobody needs to be signed in for it. */
  async remove(transport: 'webpush' | 'fcm', token: string) {
    await firstValueFrom(
      this.ask('DELETE /notifications/push/subscribe', { body: { transport, token } }),
    ).catch(() => undefined);
  }

  /**
   * A failed request rejects here, unlike in the other two calls: WebPush uses that to tell it
   * from a reply without a key.
   */
  readServer(): Promise<PushServer> {
    return firstValueFrom(this.ask('GET /notifications/push/vapid-key'));
  }
}

function readTime(): number | null {
  // Number(null) is 0 and damaged text gives NaN, so both end as null.
  const time = Number(storage.read(REGISTERED_KEY));
  return Number.isFinite(time) && time > 0 ? time : null;
}
