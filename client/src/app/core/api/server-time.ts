import type { HttpResponseBase } from '@angular/common/http';
import { Injectable } from '@angular/core';

/** A smaller difference may be the time that an answer took on a bad line. One that took longer says nothing. */
const MIN_WRONG_MS = 30_000;

/** Smaller steps are automatic corrections of the clock. */
const STEP_MS = 10_000;

/** The server's time, as its answers tell it. */
@Injectable({ providedIn: 'root' })
export class ServerTime {
  private heard?: { ahead: number; time: number; uptime: number };

  hear({ headers }: HttpResponseBase, askedAt: number) {
    const date = Date.parse(headers.get('Date') ?? '');
    if (!date || headers.get('Cache-Control') !== 'no-store') return; // it may come from a cache
    const time = Date.now();
    if (time - askedAt > MIN_WRONG_MS) return;
    const [ahead, known = Infinity] = [time - date, this.difference()];
    // Of two that are nearly the same the lower one is right: the other answer took longer.
    if (ahead < known || ahead > known + MIN_WRONG_MS) {
      this.heard = { ahead, time, uptime: performance.now() };
    }
  }

  /** By how much this device's clock is ahead of the server's, or behind it (below 0). Undefined until it is heard. */
  aheadMs(): number | undefined {
    const difference = this.difference();
    return difference !== undefined && Math.abs(difference) < MIN_WRONG_MS ? 0 : difference;
  }

  private difference(): number | undefined {
    if (!this.heard) return undefined;
    const { ahead, time, uptime } = this.heard;
    const putForward = Date.now() - time - (performance.now() - uptime);
    // The device was asleep, or somebody has changed the clock: nobody knows until the server is heard again.
    return putForward > STEP_MS ? undefined : Math.round(ahead + Math.min(0, putForward));
  }
}
