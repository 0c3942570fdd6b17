/** Smaller steps are the clock keeping itself right. */
const STEP_MS = 10_000;

/** The device's clock, with an eye on somebody setting it back while a timer runs. */
export class DeviceClock {
  private time: number;
  private uptime: number;

  constructor(private readonly clocks = { time: () => Date.now(), uptime: () => performance.now() }) {
    this.time = clocks.time();
    this.uptime = clocks.uptime();
  }

  now(): number {
    return this.clocks.time();
  }

  /**
   * By how much the clock was set back since the last call. A step forward is taken as time that has passed, as
   * the uptime of many devices stands still while they sleep.
   */
  setBackMs(): number {
    const [time, uptime] = [this.clocks.time(), this.clocks.uptime()];
    const missing = uptime - this.uptime - (time - this.time);
    this.time = time;
    this.uptime = uptime;
    return missing > STEP_MS ? Math.round(missing) : 0;
  }
}
