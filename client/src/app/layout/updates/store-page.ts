import { Injectable } from '@angular/core';

/** The page of the app in the store that installed it. Without access to a store nothing is known or opened. */
@Injectable({ providedIn: 'root' })
export class StorePage {
  /** Which store installed the app. */
  async channel(): Promise<string | null> {
    return null;
  }

  /** Whether the page has opened. */
  async open(): Promise<boolean> {
    return false;
  }
}
