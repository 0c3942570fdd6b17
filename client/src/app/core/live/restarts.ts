import { jitteredDelay } from './jittered-delay';
import { waitUntilReachable } from './wait-until-reachable';

/** Between the tries of a hub client to get a lost connection back by itself, in ms. The last one repeats. */
export const reconnectDelays = [0, 2_000, 5_000, 10_000, 30_000];

const RESTART_DELAYS = [2_000, 5_000, 10_000, 30_000, 60_000];

/** Starts a connection again that never came about or was closed: after a pause, once it can succeed. */
export class Restarts {
  private attempt = 0;
  private cancelPending?: () => void;

  constructor(private readonly start: () => unknown) {}

  /** Does nothing while a start is due already. */
  schedule() {
    if (this.cancelPending) return;
    const timer = setTimeout(
      () => {
        this.cancelPending = waitUntilReachable(() => {
          delete this.cancelPending;
          this.start();
        });
      },
      jitteredDelay(RESTART_DELAYS, this.attempt++),
    );
    this.cancelPending = () => clearTimeout(timer);
  }

  /** After a success or for a new connection: nothing is due, and the next pause is short again. */
  reset() {
    this.cancelPending?.();
    delete this.cancelPending;
    this.attempt = 0;
  }
}
