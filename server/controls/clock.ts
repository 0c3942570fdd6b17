import type { output } from 'zod';
import type { ClockChange } from '#contract/controls';

/** The server's time, which tests can set. It runs on from there. */
export class Clock {
  private ahead = 0;

  constructor(private readonly realTime: () => Date) {}

  readonly now = () => new Date(this.realTime().getTime() + this.ahead);

  change({ at, by }: output<typeof ClockChange>) {
    const start = at ? new Date(at) : this.now();
    this.ahead = start.getTime() + by - this.realTime().getTime();
  }
}
