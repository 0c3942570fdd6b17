/**
 * Returns what tells how many ms have passed since now. A clock that is set back takes none of them, nor does a device
 * that was asleep, whose uptime may stand still.
 */
export function timeSince(): () => number {
  const [time, uptime] = [Date.now(), performance.now()];
  return () => Math.max(Date.now() - time, performance.now() - uptime);
}
