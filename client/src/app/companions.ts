import { inject } from '@angular/core';
import { HomeWidgetSync } from './features/timer/widget/home-widget-sync';

/** Starts what goes along with every screen but need not hold up the first one. */
export function startCompanions() {
  inject(HomeWidgetSync).watch(); // brings the timer with it, which runs on every screen
}
