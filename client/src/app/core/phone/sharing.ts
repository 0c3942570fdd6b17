/*
 * Picks between the phone's Share plugin, the browser's navigator.share, the clipboard and a
 * download, and reports the result as a value. For texts and links the bridge decides first: on a
 * native phone the plugin is used and the browser isn't asked. Files go through navigator.share
 * alone. shareImage chains these ways and stops early when the user cancels the file.
 */
import { inject, Injectable } from '@angular/core';
import { PhoneBridge } from './phone-bridge';
import type { SharePlugin } from './phone-plugins';

export type ShareLinkOutcome = 'shared' | 'cancelled' | 'unavailable';
export type ShareFileOutcome = 'shared' | 'cancelled' | 'unsupported';
export type ShareImageOutcome = 'file' | 'link' | 'download' | 'failed';

const DOWNLOAD_TIMEOUT_MS = 10_000;

/** Hands texts, links and files to other apps, or saves them. Nothing here throws. */
@Injectable({ providedIn: 'root' })
export class Sharing {
  private readonly bridge = inject(PhoneBridge);
  private readonly plugin = this.bridge.plugin<SharePlugin>('Share');

  /** Copies the link where the browser can't share. */
  async share(title: string, text: string, url: string): Promise<boolean> {
    try {
      // The `await` in each branch keeps a rejection inside this try; a promise returned bare
      // would reject in the caller's hands.
      if (this.bridge.isNative) await this.plugin.share({ title, text, url });
      else if (canShare()) await navigator.share({ title, text, url });
      else await navigator.clipboard.writeText(url);
      return true;
    } catch {
      return false;
    }
  }

  async shareLink(title: string, text: string, url: string): Promise<ShareLinkOutcome> {
    try {
      if (this.bridge.isNative) await this.plugin.share({ title, text, url });
      else if (canShare()) await navigator.share({ title, text, url });
      else return 'unavailable';
      return 'shared';
    } catch (error) {
      return isCancelled(error) ? 'cancelled' : 'unavailable';
    }
  }

  async shareFile(contents: Blob, name: string, title: string, text: string): Promise<ShareFileOutcome> {
    // A blob without a type is passed on as image/png, while an image/jpeg keeps its own.
    const files = [new File([contents], name, { type: contents.type || 'image/png' })];
    // Asked with the very files, since a browser may share links and still refuse files.
    if (!canShare({ files })) return 'unsupported';
    try {
      await navigator.share({ files, title, text });
      return 'shared';
    } catch (error) {
      return isCancelled(error) ? 'cancelled' : 'unsupported';
    }
  }

  /** Shares the image, or else the link, or else saves the image. */
  async shareImage(
    image: Blob,
    name: string,
    title: string,
    text: string,
    url: string,
  ): Promise<ShareImageOutcome> {
    const outcome = await this.shareFile(image, name, title, text);
    // 'cancelled' becomes 'failed' here, so a user who closed the sheet isn't given the link or a
    // download next.
    if (outcome !== 'unsupported') return outcome === 'shared' ? 'file' : 'failed';
    if (await this.share(title, text, url)) return 'link';
    return this.download(image, name) ? 'download' : 'failed';
  }

  /** Whether the download was started. */
  download(contents: Blob, name: string): boolean {
    try {
      const url = URL.createObjectURL(contents);
      // The click only starts the download, so the address must outlive it for a while; never
      // revoking it would keep the blob in memory as long as the page lives.
      setTimeout(() => URL.revokeObjectURL(url), DOWNLOAD_TIMEOUT_MS);
      const link = Object.assign(document.createElement('a'), { href: url, download: name });
      document.body.append(link);
      link.click();
      link.remove();
      return true;
    } catch {
      return false;
    }
  }
}

/** Whether the browser can share at all, or this data. */
function canShare(data?: ShareData): boolean {
  const { share, canShare } = navigator as Partial<Navigator>;
  // Called on navigator because a native method that has lost its `this` throws.
  return !!share && (!data || !!canShare?.call(navigator, data));
}

function isCancelled(error: unknown): boolean {
  const { name, message } = error as Partial<Error>;
  // The pattern fits both spellings, 'canceled' and 'cancelled'.
  return name === 'AbortError' || /cancel/i.test(message ?? '');
}
