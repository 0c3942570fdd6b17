export type InstallPlatform = 'ios' | 'android' | 'desktop';
export type InstallEnv = 'hidden' | 'ios-safari' | 'ios-other' | 'chromium' | 'unsupported';

const OTHERS_ON_IOS = /CriOS|FxiOS|EdgiOS|OPiOS|OPT\/|GSA\/|DuckDuckGo|Instagram|FBAN|FBAV|Line\//i;
const CHROMIUM = /Chrome\/|Chromium\/|CriOS|Edg\/|EdgA\/|OPR\/|SamsungBrowser\//i;

export function installPlatform({ userAgent, platform, maxTouchPoints }: Navigator): InstallPlatform {
  // An iPad calls itself a Mac, but no Mac has a touch screen.
  if (/iPad|iPhone|iPod/.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1)) return 'ios';
  return /android/i.test(userAgent) ? 'android' : 'desktop';
}

/** How a browser lets the app be installed. */
export function installEnv(platform: InstallPlatform, userAgent: string): InstallEnv {
  if (platform === 'ios') {
    return /Safari\//i.test(userAgent) && !OTHERS_ON_IOS.test(userAgent) ? 'ios-safari' : 'ios-other';
  }
  const isFirefoxOnAndroid = /Firefox\//i.test(userAgent) && /Android/i.test(userAgent);
  return CHROMIUM.test(userAgent) || isFirefoxOnAndroid ? 'chromium' : 'unsupported';
}
