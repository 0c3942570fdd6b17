/**
 * Turns minutes into a coarse label; zero, negative and non-finite input, Infinity included, gives
 * 'unknown'.
 */
export function durationBucket(minutes: number): string {
  if (!Number.isFinite(minutes) || minutes <= 0) return 'unknown';
  if (minutes < 5) return 'under_5m';
  if (minutes < 15) return '5_15m';
  if (minutes < 30) return '15_30m';
  if (minutes < 60) return '30_60m';
  if (minutes < 120) return '1_2h';
  return 'over_2h';
}
