import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { afterPaint } from '../after-paint';

/** Holds the next screen back until the tap that asked for it has shown its effect, since building one takes time. */
export const paintBeforeNavigation: CanActivateFn = () => {
  const isStart = !inject(Router).navigated;
  return isStart || document.hidden || new Promise(resolve => void afterPaint(() => resolve(true)));
};
