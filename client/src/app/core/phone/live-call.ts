import { InjectionToken, type Signal } from '@angular/core';

/** The voice call, as the phone's back button sees it. */
export interface LiveCall {
  readonly roomId: Signal<string | null>;
  /** Whether a call is live and its page on screen. */
  backEndsCall(): boolean;
  leave(reason: 'back'): Promise<void>;
}

/** Provided by the voice rooms; without them there is no call. */
export const LIVE_CALL = new InjectionToken<LiveCall | null>('LIVE_CALL', {
  providedIn: 'root',
  factory: () => null,
});
