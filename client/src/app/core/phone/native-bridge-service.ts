import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { BackButton } from './back-button';
import { linkRoute } from './link-route';
import { NetworkHealth } from './network-health';
import { PhoneBridge } from './phone-bridge';
import type {
  AppPlugin,
  HapticsPlugin,
  KeyboardPlugin,
  SplashScreenPlugin,
  StatusBarPlugin,
} from './phone-plugins';
import { Sharing } from './sharing';

const STATUS_BAR_COLOR = '#2563EB';

/** What differs between the phone app and the web. Where the phone lacks a plugin, only its feature is missing. */
@Injectable({ providedIn: 'root' })
export class NativeBridgeService {
  private readonly phone = inject(PhoneBridge);
  private readonly network = inject(NetworkHealth);
  private readonly backButton = inject(BackButton);
  private readonly sharing = inject(Sharing);
  private readonly router = inject(Router);
  private started = false;

  readonly isNative = this.phone.isNative;
  readonly platform = this.phone.platform;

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
    await Promise.allSettled([
      this.styleStatusBar(),
      this.phone.plugin<SplashScreenPlugin>('SplashScreen').hide(),
      this.backButton.watch(),
      this.watchKeyboard(),
      this.followLinks(),
    ]);
  }

  /** Any reply counts as answered, also a refusal. */
  reportRequest = (answered: boolean) => this.network.report(answered);
  recheckNetwork = () => this.network.recheck();
  /** Looks now whether the server can be reached, without the pause of the looks that come by themselves. */
  checkServer = () => this.network.check();

  /** The newest handler is asked first; one that gives true has dealt with the press. Returns what removes it. */
  onBack = (handler: () => boolean) => this.backButton.register(handler);

  /** A light tick under the finger, on phones. */
  async tap() {
    if (!this.isNative) return;
    const haptics = this.phone.plugin<HapticsPlugin>('Haptics');
    await haptics.impact({ style: 'LIGHT' }).catch(() => undefined);
  }

  share = this.sharing.share.bind(this.sharing);
  shareLink = this.sharing.shareLink.bind(this.sharing);
  shareFile = this.sharing.shareFile.bind(this.sharing);
  shareImage = this.sharing.shareImage.bind(this.sharing);
  download = this.sharing.download.bind(this.sharing);

  private async styleStatusBar() {
    const statusBar = this.phone.plugin<StatusBarPlugin>('StatusBar');
    await statusBar.setStyle({ style: 'LIGHT' });
    if (this.platform === 'android') await statusBar.setBackgroundColor({ color: STATUS_BAR_COLOR });
  }

  private async watchKeyboard() {
    const keyboard = this.phone.plugin<KeyboardPlugin>('Keyboard');
    const { classList } = document.body;
    await keyboard.addListener('keyboardWillShow', () => classList.add('keyboard-open'));
    await keyboard.addListener('keyboardWillHide', () => classList.remove('keyboard-open'));
    await keyboard.addListener('keyboardDidShow', () =>
      document.activeElement?.scrollIntoView({ block: 'center', behavior: 'smooth' }),
    );
  }

  private async followLinks() {
    const app = this.phone.plugin<AppPlugin>('App');
    await app.addListener('appUrlOpen', ({ url }) => this.follow(url));
    if (isReload()) return; // the phone goes on naming the link that once launched the app
    const launch = await app.getLaunchUrl();
    if (launch) this.follow(launch.url);
  }

  private follow(link: string) {
    const route = linkRoute(link);
    if (route) void this.router.navigateByUrl(route, { onSameUrlNavigation: 'reload' }); // it may open another tab
  }
}

function isReload(): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload';
}
