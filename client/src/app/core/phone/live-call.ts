import { InjectionToken, type Signal, signal, type WritableSignal } from '@angular/core';

/** The voice call, as the phone's back button sees it. */
export interface LiveCall {
  readonly roomId: Signal<string | null>;
  /** Whether a call is live and its page on screen. */
  backEndsCall(): boolean;
  leave(reason: 'back'): Promise<void>;
}

/** Set by the voice rooms once they are loaded; before that there is no call. */
export const LIVE_CALL = new InjectionToken<WritableSignal<LiveCall | null>>('LIVE_CALL', {
  providedIn: 'root',
  factory: () => signal(null),
});
