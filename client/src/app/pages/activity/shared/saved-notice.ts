import { DestroyRef, inject, Injectable } from '@angular/core';
import { PassingNotice } from '#app/features/timer/engine/passing-notice';

/** Says for a moment that something was saved. */
@Injectable()
export class SavedNotice extends PassingNotice {
  constructor() {
    super(3500);
    inject(DestroyRef).onDestroy(() => this.clear());
  }
}
