/*
 * Sets up the phone's side of the app: status bar, splash screen, back button, keyboard and links.
 * start runs these side by side and waits until each has succeeded or failed. Links come in two
 * ways, as events while the app runs and as the one that launched it, and both are turned into a
 * route and handed to the router.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { PhoneBackButton } from './back-button';
import { linkRoute } from './link-route';
import { PhoneBridge } from './phone-bridge';
import type { AppPlugin, KeyboardPlugin, SplashScreenPlugin, StatusBarPlugin } from './phone-plugins';

const STATUS_BAR_COLOR = '#2563EB';

/** What only the phone app needs, so that browsers don't have to load it. */
@Injectable({ providedIn: 'root' })
export class PhoneApp {
  private readonly bridge = inject(PhoneBridge);
  private readonly backButton = inject(PhoneBackButton);
  private readonly router = inject(Router);

  async start() {
    // allSettled never rejects, so a missing plugin costs its own feature and neither the others
    // nor the app's start.
    await Promise.allSettled([
      this.styleStatusBar(),
      this.bridge.plugin<SplashScreenPlugin>('SplashScreen').hide(),
      this.backButton.watch(),
      this.watchKeyboard(),
      this.followLinks(),
    ]);
  }

  private async styleStatusBar() {
    const statusBar = this.bridge.plugin<StatusBarPlugin>('StatusBar');
    await statusBar.setStyle({ style: 'LIGHT' });
    if (this.bridge.platform === 'android') await statusBar.setBackgroundColor({ color: STATUS_BAR_COLOR });
  }

  private async watchKeyboard() {
    const keyboard = this.bridge.plugin<KeyboardPlugin>('Keyboard');
    const { classList } = document.body;
    await keyboard.addListener('keyboardWillShow', () => classList.add('keyboard-open'));
    await keyboard.addListener('keyboardWillHide', () => classList.remove('keyboard-open'));
    // Scrolls only once the keyboard is up, when the space left for the field is known.
    await keyboard.addListener('keyboardDidShow', () =>
      document.activeElement?.scrollIntoView({ block: 'center', behavior: 'smooth' }),
    );
  }

  private async followLinks() {
    const app = this.bridge.plugin<AppPlugin>('App');
    // Listening begins before the launch link is asked for, so a link that arrives during that
    // wait is heard.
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
  // Without a navigation entry this counts as no reload, and the launch link is followed.
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload';
}
