import { Injectable } from '@angular/core';
import { storage } from '../storage';

const KEY = 'ketavo_onboarding_seen';

/** Whether the welcome slides were seen on this device. */
@Injectable({ providedIn: 'root' })
export class OnboardingFlagService {
  hasSeen(): boolean {
    return storage.read(KEY) === '1';
  }

  /** `completed` tells whether all slides were looked at, or the rest was skipped. */
  markSeen(completed = true) {
    void completed;
    storage.write(KEY, '1');
  }

  reset() {
    storage.remove(KEY);
  }
}
