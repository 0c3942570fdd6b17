import { InjectionToken } from '@angular/core';

/** Makes the element that plays the music. */
export const FOCUS_AUDIO = new InjectionToken<() => HTMLAudioElement>('FOCUS_AUDIO', {
  providedIn: 'root',
  factory: () => () => new Audio(),
});
