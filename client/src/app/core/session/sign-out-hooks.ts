import { Injectable } from '@angular/core';

/** Whoever keeps something that belongs to one user registers here what drops it when the session ends. */
@Injectable({ providedIn: 'root' })
export class SignOutHooks {
  private readonly hooks = new Set<() => unknown>();

  register(hook: () => unknown) {
    this.hooks.add(hook);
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
