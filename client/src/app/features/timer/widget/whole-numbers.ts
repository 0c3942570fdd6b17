/*
 * Rounds numbers down, with a fallback for missing or non-finite ones, and holds them between zero
 * and a maximum.
 */
import { clamp } from '#contract/rules/clamp';

export function wholeOr(fallback: number, value: number | undefined): number {
  return value !== undefined && Number.isFinite(value) ? Math.floor(value) : fallback;
}

export function atMost(most: number, value: number): number {
  return clamp(value, 0, most);
}
