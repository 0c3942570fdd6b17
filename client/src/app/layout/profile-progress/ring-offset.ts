/** The length of the ring's line. */
export const circumference = 106.8;

/** How much of the line is left out for a share from 0 to 1. */
export function ringOffset(share = 0): number {
  const percent = Math.min(100, Math.max(0, Math.round(share * 100)));
  return Math.round((circumference * (100 - percent)) / 10) / 10;
}
