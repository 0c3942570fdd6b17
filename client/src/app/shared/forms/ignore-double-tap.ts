import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';

/** Within so many ms and px two presses are one double tap. */
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_PX = 30;

/**
 * For a place where a press brings up the next step, or removes a row so that the next one moves up: the second press of
 * a double tap was meant for what stood there before, and counts for nothing.
 */
@Directive({ selector: '[appIgnoreDoubleTap]' })
export class IgnoreDoubleTap {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let last = { time: -DOUBLE_TAP_MS, x: 0, y: 0 };
    const look = (event: MouseEvent) => {
      if (!event.detail) return; // by a key
      const { timeStamp: time, clientX: x, clientY: y } = event;
      const isSecond = time - last.time < DOUBLE_TAP_MS && Math.hypot(x - last.x, y - last.y) < DOUBLE_TAP_PX;
      if (isSecond) event.stopPropagation();
      else last = { time, x, y };
    };
    host.addEventListener('click', look, { capture: true });
    inject(DestroyRef).onDestroy(() => host.removeEventListener('click', look, { capture: true }));
  }
}
