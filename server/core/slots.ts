import { setTimeout as sleep } from 'node:timers/promises';

/** Runs so many tasks at a time. The others wait, in the order they came. */
export class Slots {
  private running = 0;
  private readonly waiting: (() => void)[] = [];

  constructor(private readonly most: number) {}

  get isIdle(): boolean {
    return this.running === 0;
  }

  async run<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    if (this.running < this.most) this.running++;
    else await new Promise<void>(resolve => this.waiting.push(resolve));
    try {
      return await task();
    } finally {
      const next = this.waiting.shift(); // takes over the place
      if (next) next();
      else this.running--;
    }
  }
}

/** Runs so many tasks at a time for each user, network or whatever else the key names. */
export class SlotsOfEach {
  private readonly all = new Map<string, Slots>();

  constructor(private readonly most: number) {}

  async run<Result>(key: string, task: () => Result | Promise<Result>): Promise<Result> {
    const slots = this.all.get(key) ?? new Slots(this.most);
    this.all.set(key, slots);
    try {
      return await slots.run(task);
    } finally {
      if (slots.isIdle) this.all.delete(key);
    }
  }
}

/** So many times as long as a task took. */
const REST = 2;

/**
 * For what takes long in a huge account. Each user has one such task at a time, and the next one waits for a rest, in
 * which the processor is there for others.
 */
export class SlotsWithRest {
  private readonly slots = new SlotsOfEach(1);

  run<Result>(userId: string, task: () => Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      void this.slots.run(userId, async () => {
        const start = performance.now();
        await task().then(resolve, reject);
        await sleep(REST * (performance.now() - start), undefined, { ref: false });
      });
    });
  }
}

/** Runs so many tasks at a time for all. The next one is of whoever had a turn longest ago, if they ever had one. */
export class FairSlots {
  private running = 0;
  private count = 0;
  private readonly lastTurns = new Map<string, number>();
  private readonly waiting = new Map<string, (() => void)[]>();

  constructor(private readonly most: number) {}

  async run<Result>(who: string, task: () => Result | Promise<Result>): Promise<Result> {
    if (this.running < this.most) {
      this.running++;
      this.lastTurns.set(who, ++this.count);
    } else {
      await new Promise<void>(start => {
        const own = this.waiting.get(who);
        if (own) own.push(start);
        else this.waiting.set(who, [start]);
      });
    }
    try {
      return await task();
    } finally {
      this.next();
    }
  }

  private next() {
    const lastOf = (who: string) => this.lastTurns.get(who) ?? 0;
    let next: string | undefined;
    for (const who of this.waiting.keys()) if (next === undefined || lastOf(who) < lastOf(next)) next = who;
    if (next !== undefined) {
      const own = this.waiting.get(next)!;
      const start = own.shift()!;
      if (!own.length) this.waiting.delete(next);
      this.lastTurns.set(next, ++this.count);
      start(); // takes over the place
    } else if (--this.running === 0) this.lastTurns.clear();
  }
}
