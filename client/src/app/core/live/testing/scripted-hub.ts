/*
 * Plays a hub connection in memory. Handlers for messages and for the connection's own events
 * share one map by name, so a test can fire either kind, and a second handler under a name
 * replaces the first.
 */
import { vi } from 'vitest';

/** A connection whose other end is the test. */
export class ScriptedHub {
  state = 'Disconnected';
  isReachable = true;
  readonly handlers = new Map<string, (...args: unknown[]) => void>();
  readonly on = (name: string, handler: (...args: unknown[]) => void) => this.handlers.set(name, handler);
  readonly onclose = (handler: () => void) => this.on('close', handler);
  readonly onreconnecting = (handler: () => void) => this.on('reconnecting', handler);
  readonly onreconnected = (handler: () => void) => this.on('reconnected', handler);
  readonly start = vi.fn(async () => {
    if (!this.isReachable) throw new Error('unreachable');
    this.state = 'Connected';
  });
  readonly stop = vi.fn(async () => void (this.state = 'Disconnected'));

  /** What the client calls, and what it gets. */
  readonly invoke = vi.fn<(...call: unknown[]) => Promise<unknown>>(async () => null);

  /**
   * Throws when nothing was registered under the name.
   */
  push(name: string, ...args: unknown[]) {
    this.handlers.get(name)!(...args);
  }

  /**
   * The state changes first, so that the close handler already finds the connection gone.
   */
  drop() {
    this.state = 'Disconnected';
    this.handlers.get('close')!();
  }
}
