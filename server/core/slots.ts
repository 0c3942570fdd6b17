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
