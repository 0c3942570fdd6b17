import { storage } from '../storage';

const KEY = 'ketavo_sign_out_owed';

/**
 * A sign-out that the server has not confirmed. Its cookie would sign the user in again at the next start,
 * so while this stands the sign-out is repeated and nobody is signed in by it.
 */
export class UnconfirmedSignOut {
  /** Only where the browser keeps nothing for us. */
  private inMemory: string | null = null;

  isWaiting(): boolean {
    return this.current() !== null;
  }

  /** Returns what settles this one, and no later one. */
  begin(): () => void {
    const mark = String(Math.random());
    this.inMemory = storage.write(KEY, mark) ? null : mark;
    return () => {
      if (this.current() === mark) this.confirm();
    };
  }

  confirm() {
    this.inMemory = null;
    storage.remove(KEY);
  }

  /** For clearing what holds the mark. */
  keepWhile(clear: () => void) {
    const mark = storage.read(KEY);
    clear();
    if (mark !== null) storage.write(KEY, mark);
  }

  private current() {
    return storage.read(KEY) ?? this.inMemory;
  }
}
