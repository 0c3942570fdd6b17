import { Injectable } from '@angular/core';

/** Whoever keeps something that belongs to one user registers here what drops it when the session ends. */
@Injectable({ providedIn: 'root' })
export class SignOutHooks {
  private readonly hooks = new Set<() => unknown>();

  /** Returns what removes it again. */
  register(hook: () => unknown): () => void {
    this.hooks.add(hook);
    return () => this.hooks.delete(hook);
  }

  /** Calls them all and waits for none. A failing one stops neither the others nor the sign-out. */
  run() {
    for (const hook of this.hooks) {
      try {
        Promise.resolve(hook()).catch(() => undefined);
      } catch {
        // The next one still runs.
      }
    }
  }
}
