import { computed, Injectable, signal } from '@angular/core';

/** Counts the modal layers on the screen, so that nothing else opens by itself above them. */
@Injectable({ providedIn: 'root' })
export class ModalCounter {
  private readonly _count = signal(0);
  readonly count = this._count.asReadonly();
  readonly open = computed(() => this.count() > 0);

  enter() {
    this._count.update(count => count + 1);
  }

  leave() {
    this._count.update(count => Math.max(0, count - 1));
  }
}
