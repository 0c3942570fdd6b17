import { isStandalone } from '../install/standalone';
import { environment } from '../environment';

/** Where the app runs, told by its address: the phone apps serve their pages from addresses of their own. */
export function platformName({ protocol, hostname }: Location = location): string {
  if (protocol === 'capacitor:') return 'ios-native';
  if (hostname === 'localhost') return environment.production ? 'android-native' : 'dev';
  return isStandalone() ? 'pwa' : 'web';
}
