import { installPlatform } from '#app/core/install/install-platform';
import { isStandalone } from '#app/core/install/standalone';
import type { Platform } from '#app/core/phone/phone-bridge';

export type PushPermission = 'granted' | 'denied' | 'prompt' | 'unsupported';

const browsers = [
  ['Edg/', 'اج'],
  ['OPR/', 'اپرا'],
  ['Firefox/', 'فایرفاکس'],
  ['Chrome/', 'کروم'],
  ['Safari/', 'سافاری'],
] as const;
const systems = [
  [/Android/i, 'اندروید'],
  [/iPhone|iPad|iPod/i, 'آی‌اواس'],
  [/Windows/i, 'ویندوز'],
  [/Mac OS X/i, 'مک'],
  [/Linux/i, 'لینوکس'],
] as const;

/** What the student would call this device. Browsers and systems also name those that they descend from. */
export function pushDeviceLabel(platform: Platform, agent = navigator.userAgent): string {
  if (platform !== 'web') return platform === 'ios' ? 'اپلیکیشن iOS' : 'اپلیکیشن اندروید';
  const browser = browsers.find(([mark]) => agent.includes(mark))?.[1] ?? 'مرورگر';
  const system = systems.find(([mark]) => mark.test(agent))?.[1] ?? 'دستگاه';
  return `${browser} روی ${system}`;
}

/** Apple's phones and tablets allow push messages only to apps on the home screen. */
export const detectIosWithoutHomeScreen = () => installPlatform(navigator) === 'ios' && !isStandalone();

export function webPermission(): PushPermission {
  if (!('Notification' in window) || !('PushManager' in window)) return 'unsupported';
  const { permission } = Notification;
  return permission === 'default' ? 'prompt' : permission;
}

/** The address inside the app that a notification leads to, if it is one of ours. */
export function pushTargetUrl(url: unknown, ownHosts: string[]): string | null {
  const text = typeof url === 'string' ? url.trim() : '';
  const path = text.startsWith('/') ? text : pathOnOwnSite(text, ownHosts);
  return /^\/(?![/\\])/.test(path) ? path : null; // two slashes would lead to another site
}

function pathOnOwnSite(address: string, ownHosts: string[]): string {
  try {
    const { host, pathname, search, hash } = new URL(address);
    return ownHosts.includes(host) ? pathname + search + hash : '';
  } catch {
    return '';
  }
}
