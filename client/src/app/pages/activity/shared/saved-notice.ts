import { Injectable } from '@angular/core';
import { temporary } from '#app/core/temporary';

/** Says for a moment that something was saved. */
@Injectable()
export class SavedNotice {
  readonly shown = temporary(false, 3500);

  raise() {
    this.shown.show(true);
  }
}
