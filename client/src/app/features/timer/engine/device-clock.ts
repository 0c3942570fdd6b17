/** Smaller steps are the clock keeping itself right. */
const STEP_MS = 10_000;

/** The device's clock, with an eye on somebody setting it back while a timer runs. */
export class DeviceClock {
  private time = Date.now();
  private uptime = performance.now();

  now(): number {
    return Date.now();
  }

  /**
   * By how much the clock was set back since the last call. A step forward is taken as time that has passed, as
   * the uptime of many devices stands still while they sleep.
   */
  setBackMs(): number {
    const [time, uptime] = [Date.now(), performance.now()];
    const missing = uptime - this.uptime - (time - this.time);
    this.time = time;
    this.uptime = uptime;
    return missing > STEP_MS ? missing : 0;
  }
}
