import type { HttpResponseBase } from '@angular/common/http';
import { Injectable } from '@angular/core';

/** The server's time, as the last answer told it. */
@Injectable({ providedIn: 'root' })
export class ServerTime {
  private heard = { ahead: 0, time: 0, uptime: 0 };

  hear({ headers }: HttpResponseBase) {
    const date = Date.parse(headers.get('Date') ?? '');
    const time = Date.now();
    if (date) this.heard = { ahead: time - date, time, uptime: performance.now() };
  }

  /** By how much this device's clock is ahead of the server's, give or take the time that an answer needs. */
  aheadMs(): number {
    const { ahead, time, uptime } = this.heard;
    // It may have been put right since. It seems to run ahead of the uptime where the device was asleep.
    const setBack = performance.now() - uptime - (Date.now() - time);
    return Math.round(ahead - Math.max(0, setBack));
  }
}
