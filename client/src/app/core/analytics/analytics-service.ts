/* eslint-disable @typescript-eslint/no-unused-vars -- the members first, what they do comes next */
import { Injectable } from '@angular/core';
import type { AnalyticsEvent } from './analytics-event';
import type { AnalyticsTag, AnalyticsTags } from './analytics-tag';

/** What analytics may know of a user. */
export interface IdentifiedUser {
  id: string;
  username?: string | null;
  firstName?: string | null;
  role?: number;
}

@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  /** Called once, when the app starts. */
  watch(): void {}
  identify(_user: IdentifiedUser | null): void {}
  clearIdentity(): void {}
  setTag(_tag: AnalyticsTag, _value: string | number | null | undefined): void {}
  track(_event: AnalyticsEvent, _tags: AnalyticsTags = {}): void {}
  /** Asks for a closer look at this visit. */
  upgrade(_reason: string): void {}
}
