import { inject, Injectable } from '@angular/core';
import { AnalyticsEvent } from '../tracking/analytics-event';
import { AnalyticsService } from '../tracking/analytics-service';
import { storage } from '../storage';

const KEY = 'ketavo_onboarding_seen';

/** Whether the welcome slides were seen on this device. */
@Injectable({ providedIn: 'root' })
export class OnboardingFlagService {
  private readonly analytics = inject(AnalyticsService);

  hasSeen(): boolean {
    return storage.read(KEY) === '1';
  }

  /** `completed` tells whether all slides were looked at, or the rest was skipped. */
  markSeen(completed = true) {
    this.analytics.track(completed ? AnalyticsEvent.OnboardingCompleted : AnalyticsEvent.OnboardingSkipped);
    storage.write(KEY, '1');
  }

  reset() {
    storage.remove(KEY);
  }
}
