/*
 * Provides the page reload as an injectable function, which tests can replace.
 */
import { InjectionToken } from '@angular/core';

export const RELOAD_PAGE = new InjectionToken<() => void>('RELOAD_PAGE', {
  providedIn: 'root',
  factory: () => () => location.reload(),
});
