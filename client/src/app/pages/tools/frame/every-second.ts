import { DestroyRef, inject } from '@angular/core';

/** Acts once a second while it runs, and never after its screen was left. It does not make up for late seconds. */
export class EverySecond {
  private timer?: ReturnType<typeof setInterval>;

  constructor(private readonly act: () => void) {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  start() {
    this.timer ??= setInterval(this.act, 1000);
  }

  stop() {
    clearInterval(this.timer);
    this.timer = undefined;
  }
}
