import { Injectable, signal, type WritableSignal } from '@angular/core';

interface Choice {
  subject: WritableSignal<string>;
  chosen?: () => void;
}

/** Asks for a subject, in one sheet for all who need one. */
@Injectable()
export class SubjectPicker {
  private readonly _choice = signal<Choice | null>(null);
  /** What is being chosen, while the sheet is open. */
  readonly choice = this._choice.asReadonly();

  /** Writes the choice into `subject` and then calls `chosen`. */
  openPicker(subject: WritableSignal<string>, chosen?: () => void) {
    this._choice.set({ subject, ...(chosen && { chosen }) });
  }

  selectSubject(name: string) {
    const choice = this.choice();
    choice?.subject.set(name);
    choice?.chosen?.();
    this.closePicker();
  }

  closePicker() {
    this._choice.set(null);
  }
}
