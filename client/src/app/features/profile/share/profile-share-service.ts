/*
 * Guards the device's share dialog with a flag that all users of this one root instance have in
 * common.
 */
import { inject, Injectable } from '@angular/core';
import { copyText } from '#app/core/copy-text';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import type { ShareLinkOutcome } from '#app/core/phone/sharing';
import type { ShareLinkRequest } from './share-targets';

/** Passes the link of a profile to the device's own dialog, one at a time. */
@Injectable({ providedIn: 'root' })
export class ProfileShareService {
  private readonly phone = inject(NativeBridgeService);
  private isOpen = false;

  readonly copy = copyText;

  async share({ title, text, url }: ShareLinkRequest): Promise<ShareLinkOutcome> {
    // A second call meanwhile doesn't wait; it is told 'cancelled' at once.
    if (this.isOpen) return 'cancelled';
    this.isOpen = true;
    try {
      return await this.phone.shareLink(title, text, url);
    } finally {
      // Also after a failure, or no later share would get through. The `await` above keeps this
      // from running too early.
      this.isOpen = false;
    }
  }
}
