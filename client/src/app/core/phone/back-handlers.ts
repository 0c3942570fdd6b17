import { Injectable } from '@angular/core';

/** Who deals with a press of the phone's back button before it leads anywhere. */
@Injectable({ providedIn: 'root' })
export class BackHandlers {
  private handlers: (() => boolean)[] = [];

  register(handler: () => boolean): () => void {
    const entry = () => handler(); // the same handler may be there twice
    this.handlers.unshift(entry);
    return () => (this.handlers = this.handlers.filter(other => other !== entry));
  }

  /** The newest is asked first. Gives whether one has dealt with the press. */
  ask = () => this.handlers.some(handler => handler());
}
