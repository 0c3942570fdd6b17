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

  /** Calls them all at once. A failing one stops neither the others nor the sign-out. Gives when all are done. */
  async run(): Promise<void> {
    await Promise.allSettled(Array.from(this.hooks, async hook => hook()));
  }
}
