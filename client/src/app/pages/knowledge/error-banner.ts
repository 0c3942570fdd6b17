import { Injectable } from '@angular/core';
import { temporary } from '#app/core/temporary';

const SHOWN_MS = 3500;

/** The line above the page that says what failed. */
@Injectable()
export class ErrorBanner {
  readonly text = temporary('', SHOWN_MS);
  /** Takes the place of what is shown. */
  readonly flash = this.text.show;
}
