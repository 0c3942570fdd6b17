import { signal } from '@angular/core';

/** The browser's offer to install the app. It can be taken up once. */
export interface InstallOffer extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

export const installOffer = signal<InstallOffer | null>(null);

// Listened for from the first moment: the browser may make its offer before the app has started.
addEventListener('beforeinstallprompt', event => {
  event.preventDefault(); // or it shows a banner of its own
  installOffer.set(event as InstallOffer);
});
