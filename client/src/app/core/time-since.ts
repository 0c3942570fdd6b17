/**
 * Returns a function that gives the ms since this call. It reads both clocks, as the time of day may be set back, and the
 * uptime may stand still while the device is asleep.
 */
export function timeSince(): () => number {
  const [time, uptime] = [Date.now(), performance.now()];
  return () => Math.max(Date.now() - time, performance.now() - uptime);
}
