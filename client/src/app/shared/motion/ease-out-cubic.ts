/** From 0 to 1, fast at first. */
export function easeOutCubic(fraction: number): number {
  return 1 - (1 - fraction) ** 3;
}
