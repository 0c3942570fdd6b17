/*
 * Works out how many particles a surface gets, from its kind, its width and the strength of the
 * device.
 */
import { clamp } from '#contract/rules/clamp';
import type { SeasonPlacement } from '../placements';

const particleBaseCounts: Record<SeasonPlacement, number> = { banner: 26, rank: 12, header: 7 };

/** What the device can bear, from 0.3 to 1, as far as the browser tells. */
export function deviceTier({
  hardwareConcurrency: processors = 4,
  deviceMemory: gigabytes = 4,
}: { hardwareConcurrency?: number; deviceMemory?: number } = navigator): number {
  // The weaker of the two values decides. One the browser doesn't tell counts as 4.
  if (processors <= 2 || gigabytes <= 1) return 0.3;
  return processors <= 4 || gigabytes <= 2 ? 0.55 : 1;
}

export function particleCount(placement: SeasonPlacement, width: number, tier: number): number {
  // A banner 900 px wide counts as 2 breadths, not 2.5, so at tier 1 it gets 52.
  const breadth = clamp(width / 360, 0.8, 2);
  return Math.max(2, Math.round(particleBaseCounts[placement] * breadth * tier));
}
