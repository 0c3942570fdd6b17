import { tooManyRequests } from './refusal';
import { Slots } from './slots';

/** Requests and messages: a busy day's worth at once, then these. */
const AT_ONCE = 1000;
const PER_SECOND = 20;
/**
 * How many of a user's requests and hub calls run at a time. Each may hold a connection to the database, and even five
 * users leave some of those to the others.
 */
const RUNNING = 3;

/** Of texts: far more than anybody writes in a day, and too little to fill a disk with. In bytes. */
const TEXT_PER_DAY = 100 * 1024 * 1024;

const PAUSE = 1000 / PER_SECOND;
const PAUSE_PER_BYTE = (24 * 3600 * 1000) / TEXT_PER_DAY;

interface Usage {
  /** In milliseconds: when nothing would be left of all requests if they had come one after each pause. */
  idleAt: number;
  /** The same for the bytes of texts. */
  textIdleAt: number;
  slots: Slots;
}

/**
 * Keeps one user from taking what is there for all, in this process. A student with three busy tabs meets none
 * of these limits.
 */
export class UserLimits {
  private readonly usages = new Map<string, Usage>();
  private cleanUpAt = 1000;

  constructor(private readonly clock = () => performance.now()) {}

  /** One more request or message, or what takes as long as several. Refuses it if there were far too many. */
  count(userId: string, requests = 1) {
    const now = this.clock();
    const usage = this.of(userId);
    const idleAt = Math.max(now, usage.idleAt) + requests * PAUSE;
    const excess = idleAt - now - AT_ONCE * PAUSE;
    if (excess > 0) throw tooManyRequests(excess / 1000);
    usage.idleAt = idleAt;
  }

  /** Texts that a user sends. Refuses them if there were far too many. */
  countText(userId: string, bytes: number) {
    const now = this.clock();
    const usage = this.of(userId);
    const textIdleAt = Math.max(now, usage.textIdleAt) + bytes * PAUSE_PER_BYTE;
    const excess = textIdleAt - now - TEXT_PER_DAY * PAUSE_PER_BYTE;
    if (excess > 0) throw tooManyRequests(excess / 1000);
    usage.textIdleAt = textIdleAt;
  }

  /** Runs a task for the user once few enough others of theirs are running. */
  run<Result>(userId: string, task: () => Result | Promise<Result>): Promise<Result> {
    return this.of(userId).slots.run(task);
  }

  private of(userId: string): Usage {
    let usage = this.usages.get(userId);
    if (!usage) {
      if (this.usages.size >= this.cleanUpAt) this.sweep();
      usage = { idleAt: 0, textIdleAt: 0, slots: new Slots(RUNNING) };
      this.usages.set(userId, usage);
    }
    return usage;
  }

  private sweep() {
    const now = this.clock();
    for (const [userId, { idleAt, textIdleAt, slots }] of this.usages) {
      if (idleAt <= now && textIdleAt <= now && slots.isIdle) this.usages.delete(userId);
    }
    this.cleanUpAt = 1000 + 2 * this.usages.size;
  }
}
