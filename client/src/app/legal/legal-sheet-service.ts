import { Injectable, signal } from '@angular/core';
import { splitAtFragment, type LegalDocKey } from './documents/legal-document';
import { legalDocKeys, legalPaths } from './documents/legal-tables';

export interface LegalSheetTarget {
  key: LegalDocKey;
  fragment: string | null;
}

/** Which legal document lies open over the current screen. */
@Injectable({ providedIn: 'root' })
export class LegalSheetService {
  private readonly _target = signal<LegalSheetTarget | null>(null);
  readonly target = this._target.asReadonly();

  /** Opens a document's address, such as "/terms#voice". All other addresses change nothing. */
  open(url: string) {
    const [path, fragment] = splitAtFragment(url);
    const key = legalDocKeys.find(candidate => legalPaths[candidate] === path);
    // A new record each time: whoever asks for the same clause again is taken there again.
    if (key) this._target.set({ key, fragment });
  }

  close() {
    this._target.set(null);
  }
}
