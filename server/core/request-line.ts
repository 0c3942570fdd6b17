import { setTimeout as sleep } from 'node:timers/promises';
import { tooManyRequests } from './refusal';
import { SlotsOfEach } from './slots';

/** A request that stands in a line. */
export interface Place {
  /** Waits until it may run. It keeps others from running until it leaves. */
  turn(): Promise<void>;
  leave(): void;
}

/**
 * Of each user or network so many requests run at a time, from the check of their input until the answer has left. The
 * others wait, and whoever has too many open is refused.
 */
export class RequestLine {
  private readonly open = new Map<string, number>();

  constructor(
    private readonly slots: Pick<SlotsOfEach, 'run'>,
    private readonly mostOpen: number,
    /** In milliseconds: how long each place stays empty before the next one takes it. */
    private readonly rest = 0,
  ) {}

  join(who: string): Place {
    const open = this.open.get(who) ?? 0;
    if (open >= this.mostOpen) throw tooManyRequests();
    this.open.set(who, open + 1);
    let leave!: () => void;
    const left = new Promise<void>(resolve => (leave = resolve));
    void left.then(() => this.forget(who));
    const turn = () =>
      new Promise<void>(begin => {
        void this.slots.run(who, () => {
          begin();
          return this.rest ? left.then(() => sleep(this.rest, undefined, { ref: false })) : left;
        });
      });
    return { turn, leave };
  }

  private forget(who: string) {
    const open = this.open.get(who)! - 1;
    if (open) this.open.set(who, open);
    else this.open.delete(who);
  }
}

/** For routes that take long: `config: { line: ownLine({ running: 3, open: 10 }) }`. */
export const ownLine = ({ running, open }: { running: number; open: number }) =>
  new RequestLine(new SlotsOfEach(running), open);
