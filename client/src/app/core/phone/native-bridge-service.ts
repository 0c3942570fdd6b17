import { inject, Injectable, Injector } from '@angular/core';
import { BackHandlers } from './back-handlers';
import { NetworkHealth } from './network-health';
import { PhoneBridge } from './phone-bridge';
import type { HapticsPlugin } from './phone-plugins';
import { Sharing } from './sharing';

/** What differs between the phone app and the web. Where the phone lacks a plugin, only its feature is missing. */
@Injectable({ providedIn: 'root' })
export class NativeBridgeService {
  private readonly bridge = inject(PhoneBridge);
  private readonly network = inject(NetworkHealth);
  private readonly backHandlers = inject(BackHandlers);
  private readonly sharing = inject(Sharing);
  private readonly injector = inject(Injector);
  private started = false;

  readonly isNative = this.bridge.isNative;
  readonly platform = this.bridge.platform;

  readonly online = this.network.online;
  /** Whether the network has been looked at once. */
  readonly networkReady = this.network.ready;
  /** Online, yet several requests in a row got no reply. */
  readonly weak = this.network.weak;

  /** Called once, when the app starts. */
  async init() {
    if (this.started) return;
    this.started = true;
    await this.network.watch();
    if (!this.isNative) return;
    const { PhoneApp } = await import('./phone-app');
    await this.injector.get(PhoneApp).start();
  }

  /** Any reply counts as answered, also a refusal. */
  reportRequest = (answered: boolean) => this.network.report(answered);
  recheckNetwork = () => this.network.recheck();
  /** Looks now whether the server can be reached, without the pause of the looks that come by themselves. */
  checkServer = () => this.network.check();

  /** The newest handler is asked first; one that gives true has dealt with the press. Returns what removes it. */
  onBack = (handler: () => boolean) => this.backHandlers.register(handler);

  /** A light tick under the finger, on phones. */
  async tap() {
    if (!this.isNative) return;
    const haptics = this.bridge.plugin<HapticsPlugin>('Haptics');
    await haptics.impact({ style: 'LIGHT' }).catch(() => undefined);
  }

  share = this.sharing.share.bind(this.sharing);
  shareLink = this.sharing.shareLink.bind(this.sharing);
  shareFile = this.sharing.shareFile.bind(this.sharing);
  shareImage = this.sharing.shareImage.bind(this.sharing);
  download = this.sharing.download.bind(this.sharing);
}
