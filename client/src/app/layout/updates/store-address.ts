import type { AppConfig } from '#contract/app';
import { environment } from '#app/core/environment';

/** Where the landing page offers the app for downloading. */
export const downloadAddress = `${environment.webUrl}/#download`;

/** Where an app that came through this channel finds its successor, or nothing if that is unknown. */
export function channelAddress(channel: string | null, { androidDirectUrl }: AppConfig['update']): string {
  switch (channel) {
    case 'cafebazaar':
      return `https://cafebazaar.ir/app/${environment.appId}`;
    case 'myket':
      return `https://myket.ir/app/${environment.appId}`;
    case 'direct':
      return androidDirectUrl || downloadAddress;
    default:
      return '';
  }
}
