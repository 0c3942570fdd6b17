export function wholeOr(fallback: number, value: number | undefined): number {
  return value !== undefined && Number.isFinite(value) ? Math.floor(value) : fallback;
}

export function atMost(most: number, value: number): number {
  return Math.min(most, Math.max(0, value));
}
