/** A device, whose clock may be wrong. */
export interface Clocked {
  /** In ms. */
  ahead: number;
  /** For how many ms it has slept. Its uptime stood still meanwhile. */
  slept: number;
}

interface Timer {
  at: number;
  every: number | undefined;
  on: Clocked;
  run: () => void;
}

type Callback = (...given: unknown[]) => void;

const { setImmediate } = globalThis as unknown as { setImmediate: (callback: () => void) => void };
/** Lets all promises go on. */
const promises = () => new Promise<void>(resolve => setImmediate(resolve));

/**
 * The time for several devices in one process, each of which sees its own clock. It passes only when it is told to, and
 * requests are answered one after the other, so that a sequence always happens in the same way.
 */
export class SimulatedTime {
  private on: Clocked = { ahead: 0, slept: 0 };
  private readonly timers = new Map<number, Timer>();
  private readonly requests: (() => Promise<void>)[] = [];
  private lastTimer = 0;

  /** Stands in for the machine's time until `release`. */
  constructor(public now: number) {
    const start = now;
    const add = (run: Callback, ms = 0, every?: number, given: unknown[] = []) => {
      const timer = { at: this.now + ms, every, on: this.on, run: () => run(...given) };
      this.timers.set(++this.lastTimer, timer);
      return this.lastTimer;
    };
    const clear = (id: number) => void this.timers.delete(id);
    replace(globalThis, {
      setTimeout: (run: Callback, ms?: number, ...given: unknown[]) => add(run, ms, undefined, given),
      setInterval: (run: Callback, ms: number, ...given: unknown[]) => add(run, ms, ms, given),
      clearTimeout: clear,
      clearInterval: clear,
      requestAnimationFrame: undefined,
    });
    replace(Date, { now: () => this.now + this.on.ahead });
    replace(performance, { now: () => this.now - start - this.on.slept });
    replace(Math, { random: () => 0.5 }); // it makes pauses longer or shorter
  }

  release() {
    for (const restore of replaced.splice(0).reverse()) restore();
  }

  /** What happens now happens on this device. */
  use(on: Clocked) {
    this.on = on;
  }

  /** To be carried out when its turn comes. */
  request(on: Clocked, carryOut: () => Promise<() => void>) {
    this.requests.push(async () => {
      const answer = await carryOut();
      this.use(on);
      answer();
    });
  }

  /** Lets everything happen that is due until then. */
  async pass(ms = 0) {
    const until = this.now + ms;
    for (;;) {
      await promises();
      const request = this.requests.shift();
      if (request) {
        await request();
        continue;
      }
      const [id, next] = [...this.timers].reduce<[number, Timer | undefined]>(
        (first, [id, timer]) => (timer.at < (first[1]?.at ?? Infinity) ? [id, timer] : first),
        [0, undefined],
      );
      if (!next || next.at > until) break;
      this.now = Math.max(this.now, next.at);
      if (next.every === undefined) this.timers.delete(id);
      else next.at += next.every;
      this.use(next.on);
      next.run();
    }
    this.now = Math.max(this.now, until);
  }
}

const replaced: (() => void)[] = [];

function replace(owner: object, members: object) {
  for (const [name, value] of Object.entries(members)) {
    const before = Object.getOwnPropertyDescriptor(owner, name);
    Object.defineProperty(owner, name, { value, configurable: true, writable: true });
    replaced.push(() => {
      if (before) Object.defineProperty(owner, name, before);
      else Reflect.deleteProperty(owner, name);
    });
  }
}
