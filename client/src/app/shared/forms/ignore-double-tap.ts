import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { isSecondTap } from './second-tap';

/**
 * For a place where a press brings up the next step, or removes a row so that the next one moves up: the second press of
 * a double tap was meant for what stood there before, and counts for nothing.
 */
@Directive({ selector: '[appIgnoreDoubleTap]' })
export class IgnoreDoubleTap {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let first: MouseEvent | undefined;
    const look = (event: MouseEvent) => {
      if (isSecondTap(event, first)) event.stopPropagation();
      else first = event;
    };
    host.addEventListener('click', look, { capture: true });
    inject(DestroyRef).onDestroy(() => host.removeEventListener('click', look, { capture: true }));
  }
}
